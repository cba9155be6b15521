/*
 * Answers, inside the worker, the calls that `calendarThread` sends to `calendarTexts`.
 */
import { answerWith } from '../../platform/thread'
import { calendarTexts } from './calendarTexts'

answerWith(calendarTexts)
