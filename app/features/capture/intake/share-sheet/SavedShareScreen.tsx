import { replacePage } from '@fendles/app/base/frame/navigation/openPage'
import { useClient } from '@fendles/app/base/library/useClient'
import { Ground } from '@fendles/design/Ground'
import { useLocalSearchParams } from 'expo-router'
import { useEffect } from 'react'
import { importSavedShares } from './importSavedShares'

/** Opens the note that the share sheet has saved. It may have to be added to the library first. */
export function SavedShareScreen() {
  const client = useClient()
  const { id } = useLocalSearchParams<{ id: string }>()
  useEffect(() => {
    const open = () => replacePage(`/note/${id}`)
    // Open the note's page even after an error. If the note is missing, that page says so.
    importSavedShares(client).then(open, open)
  }, [client, id])
  return <Ground />
}
