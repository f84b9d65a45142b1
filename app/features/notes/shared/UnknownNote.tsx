import { sharingApi } from '@fendles/app/base/api/sharingApi'
import { refreshClient } from '@fendles/app/base/library/refreshClient'
import { useClient } from '@fendles/app/base/library/useClient'
import { WorkingView } from '@fendles/app/base/library/WorkingView'
import { useOnline } from '@fendles/app/base/platform/useOnline'
import { useSharingOn } from '@fendles/app/parts/sharing/useSharing'
import type { NoteId } from '@fendles/core/ids/recordId'
import { SHARED_NOTE_WORDING } from '@fendles/core/sharing/sharedNoteWording'
import { EmptyState } from '@fendles/design'
import { NotesKindIcon } from '@fendles/design/glyphs/icons'
import { useQuery } from '@tanstack/react-query'
import { Redirect } from 'expo-router'
import { useEffect } from 'react'
import { NoteStandIn } from './NoteStandIn'

/** Shown for a link to a note that isn't on this device. Only the server knows whether this person may see it. */
export function UnknownNote({ noteId }: { noteId: NoteId }) {
  const client = useClient()
  const isOnline = useOnline()
  const isSharingOn = useSharingOn()
  const { data, isError, refetch } = useQuery({
    queryKey: ['sharing', 'noteLink', noteId],
    queryFn: () => sharingApi.link(noteId),
    enabled: isOnline && isSharingOn,
    retry: false,
    // Ask again each time, because the answer can change.
    gcTime: 0,
  })
  const isOpen = data?.state === 'open'
  useEffect(() => {
    if (isOpen) void refreshClient(client)
  }, [client, isOpen])

  if (data?.state === 'invited') return <Redirect href={`/invitation/${data.shareId}`} />
  const { gettingThisNote, notOnThisPhoneOffline, couldNotCheck } = SHARED_NOTE_WORDING
  const { sharedWithSpecificPeople, specificPeopleBody } = SHARED_NOTE_WORDING
  const renderMessage = (headline: string, more: { line?: string; action?: Action } = {}) => (
    <NoteStandIn>
      <EmptyState announce glyph={NotesKindIcon} headline={headline} {...more} />
    </NoteStandIn>
  )
  if (!isSharingOn) return renderMessage(NO_LONGER_HERE)
  switch (data?.state) {
    case 'ended':
      return renderMessage('This note is no longer shared with you.')
    case 'specific_people':
      return renderMessage(sharedWithSpecificPeople, { line: specificPeopleBody })
    case 'not_found':
      return renderMessage(NO_LONGER_HERE)
  }
  if (!isOnline) return renderMessage(notOnThisPhoneOffline)
  if (isError) {
    return renderMessage(couldNotCheck, {
      action: { label: 'Try again', onPress: () => void refetch() },
    })
  }
  return (
    <NoteStandIn>
      <WorkingView phrase={gettingThisNote} />
    </NoteStandIn>
  )
}

type Action = { label: string; onPress(): void }

export const NO_LONGER_HERE = 'This note is no longer here'
