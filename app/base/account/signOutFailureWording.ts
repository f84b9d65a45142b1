import { TypingNotSavedError } from '@fendles/client/note-text/typingNotSavedError'
import { ClearRefusedError, ClearUnfinishedError } from '../library/removeLibrary'
import { AccountDeletionError } from './accountDeletion'
import { SignOutStoppedError } from './signOut'

export type Ending = 'sign_out' | 'clear' | 'delete'
type Wording = { title: string; body: string }

const NO_CONNECTION: Wording = {
  title: 'Could not sign out',
  body: 'You are still signed in. Check your connection and try again.',
}

const NOT_SAVED: Wording = {
  title: 'Could not sign out',
  body: 'Your latest changes could not be saved on this phone, and signing out would lose them. Make some room and try again.',
}

/** Null if the person was signed out anyway and nothing is left to do. */
export function signOutFailureWording(ending: Ending, error: unknown): Wording | null {
  if (error instanceof AccountDeletionError) {
    return { title: 'Could not delete account', body: error.message }
  }
  const stop = error instanceof SignOutStoppedError ? error : null
  const signedIn = stop?.signedIn ?? true
  // Once signed out, only a library that couldn't be cleared still matters.
  if (stop?.step !== 'library' && !signedIn) return null
  // The server couldn't be reached, so the sign-out didn't begin.
  if (stop?.step === 'server') return NO_CONNECTION
  if (stop?.cause instanceof TypingNotSavedError && signedIn) return NOT_SAVED
  switch (ending) {
    case 'delete':
      return deletionWording(stop)
    case 'clear':
      return clearingWording(stop)
    case 'sign_out':
      if (!signedIn) return null
      // The last step failed: ending the session on the server.
      if (stop?.step === 'sign_in') return NO_CONNECTION
      return {
        title: 'Could not sign out',
        body: 'Something went wrong signing out. You are still signed in. Please try again.',
      }
  }
}

function deletionWording(stop: SignOutStoppedError | null): Wording {
  if (!stop) {
    return { title: 'Could not delete account', body: 'Something went wrong. Please try again.' }
  }
  const title = 'Account deleted'
  if (stop.step === 'sign_in') {
    const body =
      'Your account was deleted, but this phone is still signed in to it. Tap Sign out to finish.'
    return { title, body }
  }
  const body =
    'Your account was deleted, but Fendles could not remove everything it kept on this phone.'
  return { title, body: stop.signedIn ? `${body} Tap Sign out to finish.` : body }
}

function clearingWording(stop: SignOutStoppedError | null): Wording {
  const signedIn = stop?.signedIn ?? true
  if (stop?.step === 'sign_in') {
    return {
      title: 'Could not sign out',
      body: 'Your library was cleared from this phone, but you are still signed in. Check your connection and try again.',
    }
  }
  if (stop?.cause instanceof ClearUnfinishedError && stop.cause.emptied) {
    const body =
      'Your library was cleared from this phone, but some of its files could not be deleted.'
    return {
      title: 'Could not finish clearing',
      body: signedIn ? `${body} You are still signed in. Try again.` : body,
    }
  }

  const title = 'Could not clear this phone'
  const signedOut = 'You were signed out before it finished. Sign in to try again.'
  if (stop?.cause instanceof ClearRefusedError) {
    const next = signedIn ? 'You are still signed in. Try again in a moment.' : signedOut
    return { title, body: `A change was still being saved, so nothing was removed. ${next}` }
  }
  const next = signedIn ? 'You are still signed in. Try again.' : signedOut
  return { title, body: `Fendles could not finish clearing your library on this phone. ${next}` }
}
