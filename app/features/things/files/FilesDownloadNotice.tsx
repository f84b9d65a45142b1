import { refreshClient } from '@fendles/app/base/library/refreshClient'
import { downloadTrouble } from '@fendles/app/base/library/syncStatus'
import { useClient, useStatus } from '@fendles/app/base/library/useClient'
import { TextButton } from '@fendles/design/controls/TextButton'
import { layout } from '@fendles/design/tokens'
import { SectionLabel } from '@fendles/design/type/SectionLabel'
import { StyleSheet, View } from 'react-native'

/** Says that the library is still being downloaded, so the list isn't complete. */
export function FilesDownloadNotice() {
  const client = useClient()
  const status = useStatus()
  if (status.firstLoadComplete) return null
  return (
    <View style={styles.toTheEdges}>
      {downloadTrouble(status) ? (
        <TextButton
          label="Couldn’t load the list of files · Tap to retry"
          onPress={() => refreshClient(client)}
        />
      ) : (
        <SectionLabel label="Looking for files" />
      )}
    </View>
  )
}

const styles = StyleSheet.create({ toTheEdges: { marginHorizontal: -layout.gutter } })
