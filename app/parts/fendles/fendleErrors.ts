import { FendleRuleError } from '@fendles/client/writes/fendles/fendleRuleError'
import { appLog } from '../../base/frame/appLog'
import { NOT_SAVED } from '../../base/frame/succeedsOrShowsError'

/** What the person reads if a change to fendles fails. A `FendleRuleError` already has a message for them. */
export function fendleErrorWording(error: unknown, otherwise: string = NOT_SAVED): string {
  return error instanceof FendleRuleError ? error.message : otherwise
}

/** For `.catch()`: gives technical errors the message `wording`, so that callers can show it. */
export function failWith(wording: string) {
  return (error: unknown): never => {
    if (error instanceof FendleRuleError) throw error
    appLog.error('fendles.write', { cause: String(error) })
    throw new Error(wording, { cause: error })
  }
}
