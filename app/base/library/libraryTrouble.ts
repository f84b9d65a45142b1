import { isDamage } from '@fendles/client/database/noticeDamage'
import {
  type StorageProblem,
  StorageUnavailableError,
} from '@fendles/client/database/storageErrors'
import type { UnsentApproval, UnsentCounts, UnsentWork } from '@fendles/client/library/unsentWork'
import type { SyncProblem } from '@fendles/client/sync/syncProblem'
import { isDeviceFull } from '../platform/database/isDeviceFull'

export type RecoveryChoice =
  | 'try_again'
  | 'download_again'
  | 'use_here'
  | 'bring_along'
  | 'delete_others'
  | 'leave_others'
  | 'sign_out'
  | 'stay_signed_in'
  | 'remove_again'

/** The first of `choices` is the main button. */
export type LibraryTrouble = {
  title: string
  body: string
  choices: [RecoveryChoice, ...RecoveryChoice[]]
  labels?: Partial<Record<RecoveryChoice, string>>
  /** What the option `delete_others` would delete. */
  discard?: UnsentApproval
}

const NOT_OPENED = 'Your library could not be opened'

export const SIGN_IN_TROUBLE: Record<SyncProblem['kind'], LibraryTrouble> = {
  unreachable: {
    title: NOT_OPENED,
    body: 'Fendles could not reach the server. It needs the internet to open your library this time. Check your connection and try again. Nothing on this phone was removed.',
    choices: ['try_again', 'sign_out'],
  },
  sync_off: {
    title: NOT_OPENED,
    body: 'The Fendles server is not sending libraries right now, so yours cannot open yet. Nothing on this phone was removed. Try again later.',
    choices: ['try_again', 'sign_out'],
  },
  refused: {
    title: NOT_OPENED,
    body: 'The server did not accept this sign-in. Sign out, then sign in again.\n\nYour library stays on this phone. If the server no longer has your account, create it again with the same address, on this phone.',
    choices: ['sign_out'],
  },
  server: {
    title: NOT_OPENED,
    body: 'The server sent an answer Fendles could not read. Try again in a moment.',
    choices: ['try_again', 'sign_out'],
  },
}

const HELD_ELSEWHERE: LibraryTrouble = {
  title: 'Your library is open in another window',
  body: 'Fendles can only have it open in one window at a time. If you use it here, the other window closes it. Everything you wrote there is kept.',
  choices: ['use_here'],
}

const DAMAGED: LibraryTrouble = {
  title: 'Your library on this phone is damaged',
  body: 'You can download it again from the server. Fendles also recovers changes that this phone has not sent yet, if they can still be read. If some cannot, Fendles tells you and keeps the damaged library on this phone.',
  choices: ['download_again', 'try_again', 'sign_out'],
}

export function storageTrouble({ kind, detail }: StorageProblem): LibraryTrouble {
  if (kind === 'held_by_other_tab') return HELD_ELSEWHERE
  if (kind === 'damaged') return DAMAGED
  return { title: NOT_OPENED, body: detail, choices: ['try_again', 'sign_out'] }
}

export function fileTrouble(failure: unknown): LibraryTrouble {
  if (failure instanceof StorageUnavailableError) return storageTrouble(failure.problem)
  if (isDeviceFull(failure)) {
    return {
      title: NOT_OPENED,
      body: 'There is not enough space on this phone to open your library. Make some room and try again. Nothing was removed.',
      choices: ['try_again', 'sign_out'],
    }
  }
  if (isDamage(String(failure))) return DAMAGED
  return {
    title: NOT_OPENED,
    body: 'Something went wrong opening your library on this phone, and Fendles cannot tell what. Nothing was removed. Try again. If it still will not open, close Fendles and open it again.',
    choices: ['try_again', 'sign_out'],
  }
}

/** Leaves out "Nothing was removed", which is untrue once the library has been cleared. */
export function afterClearing(trouble: LibraryTrouble): LibraryTrouble {
  const body = trouble.body.replace(/ Nothing (on this phone )?was removed\./, '')
  return { ...trouble, body }
}

/** For a library whose account no longer exists, while somebody with the same address is signed in. */
export function earlierLibraryTrouble(discard: UnsentApproval): LibraryTrouble {
  return {
    title: 'Your earlier library is still on this phone',
    body: 'It belongs to an account with your address that the server no longer has. Fendles can bring everything in it into your current account.\n\nIf you continue without it, it is deleted from this phone for good.',
    choices: ['bring_along', 'delete_others', 'sign_out'],
    labels: { delete_others: 'Delete it and continue' },
    discard,
  }
}

export function otherAccountTrouble({ unsent, approval }: UnsentWork): LibraryTrouble {
  if (unsent.onlyHere > 0) return onlyCopyTrouble(approval)
  const { title, body, subject, object, verb } = othersChanges(unsent.total)
  return {
    title,
    body: [
      body,
      `To keep ${object}, sign out and sign in with that account. ${whatToDoThere(unsent)}`,
      `If you continue, ${subject.toLowerCase()} ${verb} deleted from this phone for good.`,
    ].join('\n\n'),
    choices: ['sign_out', 'delete_others'],
    labels: { delete_others: `Delete ${object} and continue` },
    discard: approval,
  }
}

/** For the library of another person, which the server may have lost. */
function onlyCopyTrouble(discard: UnsentApproval): LibraryTrouble {
  return {
    title: 'Another account left its library on this phone',
    body: 'The server may no longer have all of it, so this may be the only copy.\n\nTo keep it, sign out and sign in with that account. If the server no longer has the account, create it again with the same address, on this phone.\n\nIf you continue, the library is deleted from this phone for good.',
    choices: ['sign_out', 'delete_others'],
    labels: { delete_others: 'Delete it and continue' },
    discard,
  }
}

/** Explains what to do in the other account, because only some changes are sent automatically. */
function whatToDoThere({ total, sendable, unfinishedNotes }: UnsentCounts): string {
  const { subject, verb } = othersChanges(total)
  if (sendable === total) return `${subject} ${verb} sent then.`
  const steps = [
    unfinishedNotes > 0 &&
      'Anything you started but did not finish is still where you wrote it: save it or send it.',
    sendable + unfinishedNotes < total &&
      'To see what the server did not accept, open “Sync” in Settings.',
    sendable > 0 && 'The rest is sent then.',
  ]
  return steps.filter(Boolean).join(' ')
}

/**
 * For another account's library from before the first release. It can stay on the phone, so there
 * is no button to delete it.
 */
export function olderLibraryTrouble(changes: number): LibraryTrouble {
  const { title, body, subject, object, verb } = othersChanges(changes)
  const stay = changes === 1 ? 'stays' : 'stay'
  return {
    title,
    body: [
      body,
      `If that account is yours, sign out and sign in with it. ${subject} ${verb} sent then.`,
      `Or continue. ${subject} ${stay} on this phone until that account is signed in here again.`,
    ].join('\n\n'),
    choices: ['sign_out', 'leave_others'],
    labels: { leave_others: `Continue without ${object}` },
  }
}

function othersChanges(changes: number) {
  const [count, subject, object, verb] =
    changes === 1
      ? ['1 change was', 'It', 'it', 'is']
      : [`${changes} changes were`, 'They', 'them', 'are']
  return {
    title: 'Another account left changes on this phone',
    body: `${count} made on this phone while another account was signed in. ${subject} never reached the server, and only that account can bring ${object} there.`,
    subject,
    object,
    verb,
  }
}

export const SIGN_OUT_FAILED: LibraryTrouble = {
  title: 'Fendles could not sign you out',
  body: 'Signing out did not finish. Check your connection. If it is working, wait a moment, then sign out again. Nothing on this phone was removed.',
  choices: ['sign_out', 'stay_signed_in'],
}

export const DELETED_ELSEWHERE: LibraryTrouble = {
  title: 'Your account was deleted',
  body: 'Everything in it was deleted too. The copy on this phone will be removed too, including changes that were not sent yet.',
  choices: ['remove_again'],
  labels: { remove_again: 'Remove it and sign out' },
}

export const DELETED_BUT_SIGNED_IN: LibraryTrouble = {
  title: SIGN_OUT_FAILED.title,
  body: 'Your account was deleted, but this phone is still signed in to it. Sign out to finish.',
  choices: ['remove_again'],
  labels: { remove_again: 'Sign out' },
}

export const NOT_REMOVED: LibraryTrouble = {
  title: 'Your library could not be removed',
  body: 'Your account was deleted, but Fendles could not remove its library from this phone. Try again. If you sign out instead, the library stays on this phone.',
  choices: ['remove_again', 'sign_out'],
}
