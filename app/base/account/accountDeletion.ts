import { ApiError } from '../api/ApiError'
import { type FinalSteps, finalizeLocalSession } from './signOut'

export const ACCOUNT_DELETION_CONFIRM_PHRASE = 'DELETE'

export function isDeletionConfirmationValid(input: string): boolean {
  return input.trim() === ACCOUNT_DELETION_CONFIRM_PHRASE
}

export type DeletionState = 'idle' | 'confirming' | 'deleting' | 'done' | 'error'

export type DeletionEvent =
  { type: 'start' | 'cancel' | 'succeed' | 'fail' } | { type: 'submit'; input: string }

export function transitionAccountDeletionState(
  state: DeletionState,
  event: DeletionEvent,
): DeletionState {
  switch (state) {
    case 'idle':
    case 'error':
      return event.type === 'start' ? 'confirming' : state
    case 'confirming':
      if (event.type === 'cancel') return 'idle'
      if (event.type !== 'submit') return state
      return isDeletionConfirmationValid(event.input) ? 'deleting' : state
    case 'deleting':
      if (event.type === 'succeed') return 'done'
      return event.type === 'fail' ? 'error' : state
    case 'done':
      return state
  }
}

/** When this is thrown, nothing has been deleted on this phone. */
export class AccountDeletionError extends Error {
  override name = 'AccountDeletionError'

  constructor(cause: unknown) {
    super('Could not delete your account. Check your connection and try again.', { cause })
  }
}

export async function runAccountDeletion(
  steps: FinalSteps & { deleteAccount(): Promise<unknown> },
): Promise<void> {
  try {
    await steps.deleteAccount()
  } catch (error) {
    if (!wasDeletedAnyway(error)) throw new AccountDeletionError(error)
  }
  await finalizeLocalSession(steps)
}

/** The server deleted the account, but its response couldn't be parsed. */
function wasDeletedAnyway(error: unknown): boolean {
  if (!(error instanceof ApiError) || error.kind !== 'parse') return false
  const { status } = error
  return status !== null && status >= 200 && status <= 299
}
