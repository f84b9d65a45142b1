import { screenColumn } from '@fendles/app/base/frame/chrome/screenColumn'
import { leaveScreen } from '@fendles/app/base/frame/navigation/leaveScreen'
import { PageTitle } from '@fendles/app/base/frame/PageTitle'
import { useFootMessages } from '@fendles/app/base/frame/useFootMessages'
import { NoteNavBar } from '@fendles/app/parts/notes/NoteNavBar'
import { Ground } from '@fendles/design/Ground'
import type { ReactNode } from 'react'
import { ScrollView, StyleSheet, View } from 'react-native'
import { useSafeAreaInsets } from 'react-native-safe-area-context'

/** The page of a note that shows a message in place of the text. */
export function NoteStandIn({ children }: { children: ReactNode }) {
  const { bottom } = useSafeAreaInsets()
  useFootMessages()
  return (
    <View style={styles.page}>
      <Ground />
      <PageTitle title="Note" />
      <NoteNavBar onBack={() => leaveScreen('/')} />
      <ScrollView contentContainerStyle={[screenColumn, { paddingBottom: bottom }]}>
        {children}
      </ScrollView>
    </View>
  )
}

const styles = StyleSheet.create({ page: { flex: 1 } })
