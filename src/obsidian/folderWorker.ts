/*
 * Answers the page's calls for folder work from a worker thread.
 */
import { answerWith } from '../platform/thread'
import { folderWork } from './folderWork'

answerWith(folderWork)
