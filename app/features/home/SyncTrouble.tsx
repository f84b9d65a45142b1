import { Card } from '@fendles/design/cards/Card'
import { MessageLine } from '@fendles/design/messages/MessageLine'
import { openPage } from '../../base/frame/navigation/openPage'
import { useSyncStatus } from '../../base/library/useSyncStatus'
import { Unfolding } from './Unfolding'

export function SyncTrouble() {
  const status = useSyncStatus()
  const openSync = () => openPage('/settings/sync')
  return (
    <Unfolding value={status.kind === 'error' ? status.title : null}>
      {(title) => (
        <Card padding={0}>
          <MessageLine
            kind="failure"
            text={title}
            action={{ label: 'Fix it', onPress: openSync }}
            onOpen={openSync}
            testID="sync-trouble"
          />
        </Card>
      )}
    </Unfolding>
  )
}
