import { MessageLine } from '@fendles/design/messages/MessageLine'
import { cardSurface } from '@fendles/design/surfaces'
import { useTheme } from '@fendles/design/theme/useTheme'
import { radius } from '@fendles/design/tokens'
import { router } from 'expo-router'
import { StyleSheet, View } from 'react-native'
import { useStatus } from '../library/useClient'
import { deriveSyncStatus } from '../sync/syncStatus'
import { Unfolding } from './Unfolding'

/** Why the library isn't in step, with the way to the page that helps. */
export function SyncTrouble() {
  const theme = useTheme()
  const status = deriveSyncStatus(useStatus())
  const openSync = () => router.push('/settings/sync')
  return (
    <Unfolding value={status.kind === 'error' ? status.title : null}>
      {(title) => (
        <View style={[styles.card, cardSurface(theme)]}>
          <MessageLine
            kind="failure"
            text={title}
            action={{ label: 'Fix it', onPress: openSync }}
            onOpen={openSync}
            testID="sync-trouble"
          />
        </View>
      )}
    </Unfolding>
  )
}

const styles = StyleSheet.create({ card: { borderRadius: radius.lg } })
