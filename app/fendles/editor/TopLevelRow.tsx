import { AppText } from '@fendles/design'
import { PlainPressable } from '@fendles/design/motion/PlainPressable'
import { TreeLead } from '@fendles/design/pickers/TreeLead'
import { usePickerRowStyles } from '@fendles/design/pickers/usePickerRowStyles'
import { View } from 'react-native'

/** What a fendle that lies in no other one lies in. */
export const TOP_LEVEL_LABEL = 'Top level'

export function TopLevelRow({ chosen, onPress }: { chosen: boolean; onPress(): void }) {
  const look = usePickerRowStyles()
  return (
    <PlainPressable
      target="row"
      role="radio"
      aria-checked={chosen}
      onPress={onPress}
      style={look.row}
    >
      {chosen && <View style={look.selectedFill} />}
      <View style={look.content}>
        <TreeLead />
        <AppText style={look.name}>{TOP_LEVEL_LABEL}</AppText>
      </View>
    </PlainPressable>
  )
}
