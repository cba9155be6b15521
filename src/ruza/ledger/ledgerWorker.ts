/*
 * Hands the ledger database to the thread helper, which answers with it.
 */
import { answerWith } from '../../platform/thread'
import { ledgerDatabase } from './ledgerDatabase'

answerWith(ledgerDatabase)
