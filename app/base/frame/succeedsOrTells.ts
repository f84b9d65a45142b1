import { failure } from '@fendles/core/wording/failure'
import { appLog } from './appLog'
import { showMessage } from './appMessage'

/** What the person reads of a failure; null where the error was made for them to read. */
export type FailureWording = string | ((error: unknown) => string) | null

export const NOT_SAVED = failure({ verb: 'save', object: 'that' })

/** Gives whether a change was made. A failure has been told by then. */
export async function succeedsOrTells(
  change: Promise<unknown>,
  wording: FailureWording = NOT_SAVED,
): Promise<boolean> {
  try {
    await change
    return true
  } catch (error) {
    const text = typeof wording === 'function' ? wording(error) : (wording ?? ownWording(error))
    // An error's own words may name what the person wrote, which is for no log.
    if (wording !== null) appLog.error('change.failed', { told: text, cause: String(error) })
    showMessage({ kind: 'failure', text })
    return false
  }
}

export function ownWording(error: unknown): string {
  return error instanceof Error ? error.message : String(error)
}
