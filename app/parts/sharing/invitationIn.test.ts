import { expect, test } from 'vitest'
import { invitationIn } from './invitationIn'

test.each([
  ['note', 'share_invitation'],
  ['fendle', 'fendle_share_invitation'],
])('finds the invitation to a %s in a notification', (kind, type) => {
  expect(invitationIn({ type, shareId: ' a ' })).toEqual({ kind, shareId: 'a' })
})

test.each([
  ['an invitation without a valid id', { type: 'share_invitation', shareId: 7 }],
  ['another kind of notification', { type: 'reminder', shareId: 'c' }],
])('ignores %s', (_case, data) => {
  expect(invitationIn(data)).toBeNull()
})
