import type { AccountId } from '../ids/recordId'
import { wordList } from '../wording/wordList'
import type { PersonFace } from './people'

/** How many avatars fit on a line. */
export const MAX_AVATARS = 3

/** One device on which a note is open. */
export type Presence = { userId: AccountId | null; name: string; isTyping: boolean }

type PersonHere = { person: PersonFace; isTyping: boolean }

type PeopleHere = {
  /** At most `MAX_AVATARS`. People who are typing are preferred. */
  shown: PersonHere[]
  more: number
  spokenLabel: string
}

/** The other people who have a note open. Null if there are none. */
export function describePresence(
  present: readonly Presence[],
  { people, me }: { people: readonly { id: AccountId; face: PersonFace }[]; me: AccountId | null },
): PeopleHere | null {
  const faces = new Map(people.map(({ id, face }) => [id, face]))
  const byId = new Map<AccountId, PersonHere>()
  for (const { userId, name, isTyping } of present) {
    if (userId === null || userId === me) continue
    const face = faces.get(userId) ?? { id: userId, name: null }
    const onOtherDevice = byId.get(userId)
    byId.set(userId, {
      person: {
        ...face,
        name: onOtherDevice?.person.name || face.name?.trim() || name.trim() || null,
      },
      isTyping: isTyping || onOtherDevice?.isTyping === true,
    })
  }
  const all = [...byId.values()]
  if (all.length === 0) return null
  const typing = all.filter(({ isTyping }) => isTyping)
  const typingWording = typing.length > 0 ? `. ${namesWithVerb(typing)} typing` : ''
  return {
    shown: choosePeopleToShow(all),
    more: Math.max(0, all.length - MAX_AVATARS),
    spokenLabel: `${namesWithVerb(all)} in this note${typingWording}`,
  }
}

function choosePeopleToShow(all: readonly PersonHere[]): PersonHere[] {
  const shown = all.slice(0, MAX_AVATARS)
  for (const person of all.slice(MAX_AVATARS)) {
    const index = shown.findLastIndex(({ isTyping }) => !isTyping)
    if (person.isTyping && index >= 0) shown[index] = person
  }
  return shown
}

function namesWithVerb(people: readonly PersonHere[]): string {
  const names = people.map(({ person }) => person.name || 'Someone')
  return `${wordList(names)} ${names.length === 1 ? 'is' : 'are'}`
}
