import { NAME_MAX_LENGTH } from '../ids/limits'
import { cutText } from '../values/cutText'
import { foldFendleName } from './fendleNames'
import { isInboxFendle } from './inboxFendle'

type Move = {
  name: string
  /** The fendle that it leaves. */
  from: string
  parentId: string | null
  /** The names of the fendles that it comes to lie beside. */
  taken: readonly string[]
}

/**
 * A fendle that has to move beside one of its own name is told apart by where it was, as "Ideas
 * (Trips)". A second "Inbox" at the top could never be renamed or deleted again.
 */
export function nameAfterMove({ name, from, parentId, taken }: Move): string {
  const names = new Set(taken.map(foldFendleName))
  const isFree = (wanted: string) =>
    !names.has(foldFendleName(wanted)) && !isInboxFendle({ parentId, name: wanted })
  if (isFree(name)) return name
  for (let count = 1; ; count++) {
    const wanted = withEnding(name, from, count)
    if (isFree(wanted)) return wanted
  }
}

/** Takes that ending off again. A name that the person has given it since stays. */
export function nameBeforeMove({ name, was, from }: { name: string; was: string; from: string }) {
  const count = Number(/ (\d+)\)$/.exec(name)?.[1])
  const isEnding = [1, count].some((number) => name === withEnding(was, from, number))
  return isEnding ? was : name
}

function withEnding(name: string, from: string, count: number): string {
  const ending = ` (${cutText(from.trim(), NAME_MAX_LENGTH / 4)}${count > 1 ? ` ${count}` : ''})`
  return cutText(name.trim(), NAME_MAX_LENGTH - ending.length) + ending
}
