import { TypingNotSavedError } from '@fendles/client/note-text/typingNotSavedError'
import { beforeEach, expect, test } from 'vitest'
import { ApiError } from '../api/ApiError'
import { ClearRefusedError, ClearUnfinishedError } from '../library/removeLibrary'
import {
  AccountDeletionError,
  type DeletionEvent,
  type DeletionState,
  runAccountDeletion,
  transitionAccountDeletionState,
} from './accountDeletion'
import {
  type ClearSteps,
  runClearCacheAndSignOut,
  runSignOut,
  SignOutStoppedError,
} from './signOut'
import { signOutFailureWording } from './signOutFailureWording'

let ran: string[]
let counts: number[]
let isSignedIn: boolean
beforeEach(() => {
  ran = []
  counts = []
  isSignedIn = true
})

function steps(failing?: string): ClearSteps & Parameters<typeof runSignOut>[0] {
  const step = (name: string) => async () => {
    ran.push(name)
    if (name === failing) throw new Error(`${name} failed`)
  }
  return {
    countPendingOps: async () => {
      if (failing === 'count') throw new Error('count failed')
      return counts.shift() ?? 0
    },
    pushPendingOps: async () => {
      await step('push')()
      return 'offline'
    },
    onFlushStart: (count) => void ran.push(`sending ${count}`),
    onFlushEnd: () => void ran.push('sent'),
    confirmDiscard: async (count, outcome) => {
      ran.push(`discard ${count}, ${outcome}?`)
      return failing !== 'no'
    },
    reachServer: async () => {
      if (failing === 'reach') await step('reach')()
    },
    clearSessionState: step('close'),
    clearLocalDatabase: step('clear'),
    signOut: step('sign out'),
    reopenIfSignedIn: step('reopen'),
    isSignedIn: () => isSignedIn,
  }
}

test.each([
  ['there are no unsent changes', [0], undefined, ['close', 'sign out']],
  ['there are unsent changes', [2], undefined, ['sending 2', 'push', 'sent', 'close', 'sign out']],
  ['counting changes fails', [], 'count', ['sending 0', 'push', 'sent', 'close', 'sign out']],
  ['sending fails', [2], 'push', ['sending 2', 'push', 'sent', 'close', 'sign out']],
])('signs out when %s', async (_case, waiting, failing, expected) => {
  counts = waiting
  await runSignOut(steps(failing))
  expect(ran).toEqual(expected)
})

test.each([
  ['reach', 'server', ['reach', 'reopen']],
  ['close', 'library', ['close', 'reopen']],
  ['sign out', 'sign_in', ['close', 'sign out', 'reopen']],
])('stops signing out if the step "%s" fails', async (failing, step, expected) => {
  const failure = { step, signedIn: true, message: `${failing} failed` }
  await expect(runSignOut(steps(failing))).rejects.toMatchObject(failure)
  expect(ran).toEqual(expected)
})

const SENT = ['sending 3', 'push', 'sent']
test.each([
  [
    'clears the phone if nothing is unsent',
    [0],
    undefined,
    ['clear', 'sign out'],
    { ok: true, discarded: 0 },
  ],
  [
    'clears the phone after sending all changes',
    [3, 0],
    undefined,
    [...SENT, 'clear', 'sign out'],
    { ok: true, discarded: 0 },
  ],
  [
    'clears the phone if the person agrees to lose the last unsent change',
    [3, 1],
    undefined,
    [...SENT, 'discard 1, offline?', 'clear', 'sign out'],
    { ok: true, discarded: 1 },
  ],
  [
    'clears nothing if the person doesn’t agree to lose the last unsent change',
    [3, 1],
    'no',
    [...SENT, 'discard 1, offline?'],
    { ok: false, reason: 'cancelled', pending: 1 },
  ],
  [
    'asks the person before clearing the phone if sending fails',
    [3, 3],
    'push',
    [...SENT, 'discard 3, null?', 'clear', 'sign out'],
    { ok: true, discarded: 3 },
  ],
])('%s', async (_case, unsent, failing, expected, result) => {
  counts = [...unsent]
  expect(await runClearCacheAndSignOut(steps(failing))).toEqual(result)
  expect(ran).toEqual(expected)
})

test('clears nothing if the server can’t be reached for the sign-out', async () => {
  const clearing = runClearCacheAndSignOut(steps('reach'))
  await expect(clearing).rejects.toMatchObject({ step: 'server', signedIn: true })
  expect(ran).toEqual(['reach', 'reopen'])
})

test.each([
  [
    'keeps the library if the server fails to delete the account',
    new ApiError('', 'http', 500),
    [],
  ],
  [
    'clears the phone if the response has a success status but can’t be parsed',
    new ApiError('', 'parse', 204),
    ['clear', 'sign out'],
  ],
  [
    'keeps the library if the response has no status and can’t be parsed',
    new ApiError('', 'parse', null),
    [],
  ],
])('%s', async (_case, failure, expected) => {
  const deleteAccount = () => Promise.reject(failure)
  const deleting = runAccountDeletion({ ...steps(), deleteAccount })
  if (expected.length === 0) await expect(deleting).rejects.toThrow(AccountDeletionError)
  else await deleting
  expect(ran).toEqual(expected)
})

test.each<[string, DeletionState, DeletionEvent[]]>([
  ['typing “DELETE”', 'deleting', [{ type: 'submit', input: ' DELETE ' }]],
  ['typing “delete”', 'confirming', [{ type: 'submit', input: 'delete' }]],
  ['typing “DELETE.”', 'confirming', [{ type: 'submit', input: 'DELETE.' }]],
  ['a result without a request', 'confirming', [{ type: 'succeed' }]],
  ['cancelling', 'idle', [{ type: 'cancel' }, { type: 'fail' }]],
  [
    'a failure and a second try',
    'deleting',
    [
      { type: 'submit', input: 'DELETE' },
      { type: 'cancel' },
      { type: 'fail' },
      { type: 'start' },
      { type: 'submit', input: 'DELETE' },
    ],
  ],
])('after %s, the state of the account deletion is "%s"', (_what, expected, events) => {
  expect(events.reduce(transitionAccountDeletionState, 'confirming')).toBe(expected)
})

const stop = (step: SignOutStoppedError['step'], signedIn: boolean, cause: unknown = new Error()) =>
  new SignOutStoppedError(step, cause, signedIn)

test.each([
  ['delete', new AccountDeletionError(null), 'Could not delete account', 'Check your connection'],
  ['delete', stop('library', true), 'Account deleted', 'on this phone. Tap Sign out to finish.'],
  ['delete', stop('library', false), 'Account deleted', 'everything it kept on this phone.'],
  ['delete', stop('sign_in', true), 'Account deleted', 'still signed in to it. Tap Sign out'],
  ['delete', new Error('?'), 'Could not delete account', 'Something went wrong.'],
  ['sign_out', stop('sign_in', true), 'Could not sign out', 'You are still signed in. Check'],
  ['sign_out', stop('library', true), 'Could not sign out', 'Something went wrong signing out.'],
  [
    'sign_out',
    stop('library', true, new TypingNotSavedError(null)),
    'Could not sign out',
    'Make some room',
  ],
  [
    'clear',
    stop('library', true, new TypingNotSavedError(null)),
    'Could not sign',
    'Make some room',
  ],
  ['clear', stop('server', true), 'Could not sign out', 'You are still signed in. Check'],
  ['clear', stop('sign_in', true), 'Could not sign out', 'was cleared from this phone, but you'],
  ['clear', stop('library', true, new ClearRefusedError()), 'Could not clear', 'in a moment.'],
  ['clear', stop('library', false, new ClearRefusedError()), 'Could not clear', 'You were signed'],
  [
    'clear',
    stop('library', false, new ClearUnfinishedError(true, null)),
    'Could not finish clearing',
    'some of its files could not be deleted.',
  ],
  ['clear', new Error('?'), 'Could not clear', 'You are still signed in. Try again.'],
] as const)('explains a failure to finish "%s": $2, $3', (ending, failure, title, body) => {
  const wording = signOutFailureWording(ending, failure)
  expect(wording?.title).toContain(title)
  expect(wording?.body).toContain(body)
})

test('shows no message if the person was signed out anyway', () => {
  expect(signOutFailureWording('delete', stop('sign_in', false))).toBeNull()
  expect(signOutFailureWording('sign_out', stop('sign_in', false))).toBeNull()
  expect(signOutFailureWording('sign_out', stop('library', false))).toBeNull()
})
