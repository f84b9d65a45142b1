import { useActiveTimezone } from '@fendles/app/base/dates/useActiveTimezone'
import { useToday } from '@fendles/app/base/dates/useToday'
import { useAiConsent } from '@fendles/app/base/person/aiConsent'
import { useState } from 'react'
import type { ThingCardKind } from '../noteCardKinds'
import type { NoteCardProps } from '../noteCardProps'
import { useNoteSource } from '../source/useNoteSource'
import { thingView } from './thingView'
import { useNoteThings } from './useNoteThings'
import { useThingActions } from './useThingActions'

export type ThingCardProps = NoteCardProps & { kind: ThingCardKind }

/** The things of one card as their rows show them, and what is done with them. */
export function useThingCard({ kind, noteId, noteContent, onShowInNote }: ThingCardProps) {
  const things = useNoteThings(noteId)
  const { data: source } = useNoteSource(noteId)
  const zone = useActiveTimezone()
  const now = useToday(zone)
  const isAiOff = useAiConsent() === 'off'
  const [lookedAt, setLookedAt] = useState<string | null>(null)
  const onAction = useThingActions({ noteId, onShowInNote, onLook: ({ key }) => setLookedAt(key) })

  const videoUrl = source?.kind === 'video' ? source.url : null
  // Where the words can't be shown, none of them has a place to go to.
  const context = { now, zone, isAiOff, videoUrl, noteContent: onShowInNote ? noteContent : '' }
  const views = things
    .filter(({ cardKind }) => cardKind === kind)
    .map((thing) => thingView(thing, context))
  return {
    views,
    onAction,
    sheet: {
      view: views.find(({ thing }) => thing.key === lookedAt) ?? null,
      onAction,
      onClose: () => setLookedAt(null),
    },
  }
}
