import { expect, test } from 'vitest'
import { invitationIn } from './invitationIn'

test.each([
  [
    { type: 'share_invitation', shareId: ' a ' },
    { kind: 'note', shareId: 'a' },
  ],
  [
    { type: 'fendle_share_invitation', shareId: 'b' },
    { kind: 'fendle', shareId: 'b' },
  ],
  [{ type: 'share_invitation', shareId: 7 }, null],
  [{ type: 'reminder', shareId: 'c' }, null],
])('the invitation in the notification %j is %j', (data, invitation) => {
  expect(invitationIn(data)).toEqual(invitation)
})
