import { answerWith } from '../platform/thread'
import { backupWork } from './backupWork'

answerWith(backupWork)
