/*
 * Answers calls that reach the worker with the methods of `cutWork`, off the page's thread.
 */
import { answerWith } from '../../platform/thread'
import { cutWork } from './cutWork'

answerWith(cutWork)
