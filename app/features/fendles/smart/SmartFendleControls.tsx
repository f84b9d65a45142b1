import { leaveScreen } from '@fendles/app/base/frame/navigation/leaveScreen'
import { HeaderControl } from '@fendles/design'
import { DeleteIcon, SlidersIcon } from '@fendles/design/glyphs/icons'
import { space } from '@fendles/design/tokens'
import { useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { SMART_FENDLES } from './openSmartFendle'
import { SmartFendleSheet } from './SmartFendleSheet'
import { useSmartFendleActions } from './smartFendleActions'
import type { SmartFendle } from './smartFendleReads'

export function SmartFendleControls({ fendle }: { fendle: SmartFendle }) {
  const { askToDelete } = useSmartFendleActions()
  const [isEditing, setEditing] = useState(false)
  return (
    <View style={styles.controls}>
      {fendle.filters && (
        <HeaderControl glyph={SlidersIcon} label="Edit filters" onPress={() => setEditing(true)} />
      )}
      <HeaderControl
        glyph={DeleteIcon}
        label="Delete smart fendle"
        onPress={() => askToDelete(fendle, () => leaveScreen(SMART_FENDLES))}
      />
      <SmartFendleSheet visible={isEditing} fendle={fendle} onClose={() => setEditing(false)} />
    </View>
  )
}

const styles = StyleSheet.create({ controls: { flexDirection: 'row', gap: space.s2 } })
