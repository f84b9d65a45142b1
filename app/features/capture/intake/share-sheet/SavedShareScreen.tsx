import { replacePage } from '@fendles/app/base/frame/navigation/openPage'
import { useClient } from '@fendles/app/base/library/useClient'
import { Ground } from '@fendles/design/Ground'
import { useLocalSearchParams } from 'expo-router'
import { useEffect } from 'react'
import { takeInSavedShares } from './takeInSavedShares'

/** Leads from the share sheet to the note of a share, which may only now come into the library. */
export function SavedShareScreen() {
  const client = useClient()
  const { id } = useLocalSearchParams<{ id: string }>()
  useEffect(() => {
    const open = () => replacePage(`/note/${id}`)
    // Without it, the note's page says that it isn't here.
    takeInSavedShares(client).then(open, open)
  }, [client, id])
  return <Ground />
}
