import { accountIdSchema } from '@fendles/core/ids/recordId'
import type { Presence } from '@fendles/core/sharing/describePresence'
import { isSameValue } from '@fendles/core/values/isSameValue'
import type { Awareness } from 'y-protocols/awareness'
import { z } from 'zod'
import type { PresenceNow } from './openSharing'

/** The server fills in the person and name, so that nobody can pretend to be somebody else. */
const stateSchema = z.object({
  userId: accountIdSchema,
  user: z.object({ name: z.string().catch('') }).catch({ name: '' }),
  typing: z.boolean().catch(false),
})

/** Who has a note open on other devices, and whether they are typing. Can include the person themselves. */
export function presenceOf(awareness: Awareness | null): PresenceNow {
  let latest: readonly Presence[] = []
  return {
    get() {
      const others = [...(awareness?.getStates() ?? [])].filter(
        ([id]) => id !== awareness?.clientID,
      )
      const present = others.flatMap(([, state]): Presence[] => {
        const { userId, user, typing } = stateSchema.safeParse(state).data ?? {}
        return userId ? [{ userId, name: user?.name ?? '', isTyping: typing === true }] : []
      })
      // Returns the same array if only cursors have moved, so that nothing is drawn again.
      if (!isSameValue(present, latest)) latest = present
      return latest
    },
    subscribe(listener) {
      awareness?.on('change', listener)
      return () => awareness?.off('change', listener)
    },
  }
}
