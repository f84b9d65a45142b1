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

export function useThingCard({ kind, noteId, noteContent, onShowInNote }: ThingCardProps) {
  const things = useNoteThings(noteId)
  const { data: source } = useNoteSource(noteId)
  const zone = useActiveTimezone()
  const now = useToday(zone)
  const isAiOff = useAiConsent() === 'off'
  const [openKey, setOpenKey] = useState<string | null>(null)
  const onAction = useThingActions({ noteId, onShowInNote, onLook: ({ key }) => setOpenKey(key) })

  const videoUrl = source?.kind === 'video' ? source.url : null
  const context = { now, zone, isAiOff, videoUrl, noteContent }
  const views = things
    .filter(({ cardKind }) => cardKind === kind)
    .map((thing) => thingView(thing, context))
  return {
    views,
    onAction,
    sheet: {
      view: views.find(({ thing }) => thing.key === openKey) ?? null,
      onAction,
      onClose: () => setOpenKey(null),
    },
  }
}
