import { TextButton } from '@fendles/design/controls/TextButton'
import { SectionLabel } from '@fendles/design/type/SectionLabel'
import { refreshClient } from '../../../base/library/refreshClient'
import { downloadTrouble } from '../../../base/library/syncStatus'
import { useClient, useStatus } from '../../../base/library/useClient'

/** Over the files that are here already, as long as the library isn't all on this device. */
export function FilesToCome() {
  const client = useClient()
  const status = useStatus()
  if (status.firstLoadComplete) return null
  if (!downloadTrouble(status)) return <SectionLabel label="Looking for files" />
  return (
    <TextButton
      label="Couldn’t load the list of files · Tap to retry"
      onPress={() => refreshClient(client)}
    />
  )
}
