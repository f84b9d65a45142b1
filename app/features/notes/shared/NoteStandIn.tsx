import { screenColumn } from '@fendles/app/base/frame/chrome/screenColumn'
import { leaveScreen } from '@fendles/app/base/frame/navigation/leaveScreen'
import { NoteNavBar } from '@fendles/app/parts/notes/NoteNavBar'
import { Ground } from '@fendles/design/Ground'
import type { ReactNode } from 'react'
import { ScrollView, StyleSheet, View } from 'react-native'
import { useSafeAreaInsets } from 'react-native-safe-area-context'

/** The page of a note that shows a message in place of the text. */
export function NoteStandIn({ children }: { children: ReactNode }) {
  const { bottom } = useSafeAreaInsets()
  return (
    <View style={styles.page}>
      <Ground />
      <NoteNavBar onBack={() => leaveScreen('/')} />
      <ScrollView contentContainerStyle={[screenColumn, { paddingBottom: bottom }]}>
        {children}
      </ScrollView>
    </View>
  )
}

const styles = StyleSheet.create({ page: { flex: 1 } })
