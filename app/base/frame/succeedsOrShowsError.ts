import { failure } from '@fendles/core/wording/failure'
import { appLog } from './appLog'
import { showMessage } from './appMessage'

/** Null if the error already contains a sentence for the person. */
export type FailureWording = string | ((error: unknown) => string) | null

export const NOT_SAVED = failure({ verb: 'save', object: 'that' })

export async function succeedsOrShowsError(
  change: Promise<unknown>,
  wording: FailureWording = NOT_SAVED,
): Promise<boolean> {
  try {
    await change
    return true
  } catch (error) {
    const text = typeof wording === 'function' ? wording(error) : (wording ?? errorMessageOf(error))
    // Without a wording, the person sees the error's own text. It may quote what they wrote, so it isn't logged.
    if (wording !== null) appLog.error('change.failed', { cause: String(error) })
    showMessage({ kind: 'failure', text })
    return false
  }
}

export function errorMessageOf(error: unknown): string {
  return error instanceof Error ? error.message : String(error)
}
