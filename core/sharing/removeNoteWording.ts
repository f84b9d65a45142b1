import { type Decision, decision } from '../wording/decision'
import { fendleNameWording } from './sharingWording'

// Texts for the owner of a fendle who removes another person's note from it. `who` is the author's first name.

export function removeMemberNoteQuestion(who: string, fendle: string | null): Decision {
  return decision({
    question: `Take ${who}’s note off ${fendleNameWording(fendle)}`,
    body: `It stays in ${who}’s library. People who can only see it through this fendle will no longer see it.`,
    confirm: 'Take off',
    destructive: true,
  })
}

export function memberTakeOffLine(
  who: string,
  fendle: string | null,
  { isOffline }: { isOffline: boolean },
): string {
  const when = isOffline ? ' when you’re back online' : ''
  return `Taking ${who}’s note off ${fendleNameWording(fendle, 'the fendle')}. People who can only see it through this fendle will no longer see it${when}.`
}

export function puttingBackLine(who: string, fendle: string | null): string {
  return `Putting ${who}’s note back on ${fendleNameWording(fendle, 'the fendle')}…`
}

export const RESTORE_REFUSALS = {
  late: (who: string) =>
    `Too late to put ${who}’s note back: it can be put back only for a few seconds after it comes off. It stays off the fendle.`,
  writerGone: (who: string, fendle: string | null) =>
    `${who} is no longer on ${fendleNameWording(fendle)}, so the note stays off it.`,
  writerReads: (who: string, fendle: string | null) =>
    `${who} can only read ${fendleNameWording(fendle)} now, so the note stays off it.`,
  gone: (who: string) => `${who}’s note is no longer on this phone, so it stays off the fendle.`,
}
