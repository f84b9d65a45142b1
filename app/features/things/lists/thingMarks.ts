import { detailsOf } from '@fendles/client/reads/thingLists'
import type { ThingKindDefinition } from '@fendles/core/things/kinds/defineThingKind'
import { overflowMenuRows, STATE_ROW } from '@fendles/core/things/overflowMenu'
import { thingKinds } from '@fendles/core/things/thingKinds'
import type { ThingInList } from './thingInList'

/** A state that a row offers to come into, or with null to leave. */
export type ThingMark = {
  label: string
  state: string | null
  /** The person says since when. */
  asksWhen?: true
}

export function thingMarks(thing: ThingInList): ThingMark[] {
  const { kind, state, attributes } = detailsOf(thing)
  const { mark }: ThingKindDefinition = thingKinds[kind]
  const marks = overflowMenuRows({ kind, state }).flatMap(({ id, label }): ThingMark[] => {
    if (id === 'stateVerb' && mark) return [{ label, state: mark.state }]
    if (id === 'takeBackState') return [{ label, state: null }]
    return id.startsWith(STATE_ROW) ? [{ label, state: id.slice(STATE_ROW.length) }] : []
  })
  if (attributes.kind !== 'movie_tv') return marks
  const isSeries = attributes.subtype === 'series'
  return [
    ...(state === 'watched'
      ? []
      : [{ label: 'Mark watched', state: 'watched', asksWhen: true as const }]),
    ...(isSeries && state !== 'watching' ? [{ label: 'Watching', state: 'watching' }] : []),
    ...marks,
  ]
}
