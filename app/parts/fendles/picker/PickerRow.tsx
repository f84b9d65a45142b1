import type { FendleRow } from '@fendles/core/fendles/fendleRows'
import type { SharingLine } from '@fendles/core/sharing/sharingLine'
import { count as counted, numberWording } from '@fendles/core/wording/count'
import { AppText } from '@fendles/design'
import { TickCircle } from '@fendles/design/controls/TickCircle'
import { PlainPressable } from '@fendles/design/motion/PlainPressable'
import { TreeCaret } from '@fendles/design/pickers/TreeCaret'
import { usePickerRowStyles } from '@fendles/design/pickers/usePickerRowStyles'
import { space } from '@fendles/design/tokens'
import { View } from 'react-native'
import { FaceStack } from '../../sharing/FaceStack'
import { FendleLead } from '../FendleLead'
import type { Fendle } from '../fendleReads'

type Props = {
  row: FendleRow<Fendle>
  /** Null until the notes or things have been counted. */
  count: number | null
  noun?: string
  sharing: SharingLine | null
  /** "some": several items are being filed, and only some of them are on this fendle. */
  chosen: boolean | 'some'
  multiple: boolean
  onPress(): void
  /** Null if the row can't be collapsed. */
  onToggleOpen: (() => void) | null
}

export function PickerRow({ row, count, noun = 'note', sharing, chosen, ...props }: Props) {
  const { fendle, depth, hasChildren, isOpen } = row
  const { multiple, onPress, onToggleOpen } = props
  const rowStyles = usePickerRowStyles()
  const countLabels = count === null ? [] : [counted(count, noun)]
  return (
    <View>
      <PlainPressable
        target="row"
        role={multiple ? 'checkbox' : 'radio'}
        aria-checked={chosen === 'some' ? 'mixed' : chosen}
        aria-label={[fendle.name, ...countLabels, ...(sharing ? [sharing.spokenLabel] : [])].join(
          ', ',
        )}
        onPress={onPress}
        style={rowStyles.row}
      >
        {chosen && <View style={rowStyles.selectedFill} />}
        <View style={rowStyles.content}>
          <FendleLead fendleId={fendle.id} depth={depth} />
          <AppText numberOfLines={2} style={rowStyles.name}>
            {fendle.name}
          </AppText>
          {sharing && (
            <View style={{ marginLeft: 6 }}>
              <FaceStack people={sharing.faces} spokenLabel={sharing.spokenLabel} size="xs" />
            </View>
          )}
          <AppText style={[rowStyles.count, chosen && rowStyles.countOnTint]}>
            {count !== null && numberWording(count)}
          </AppText>
          {multiple && (
            <View style={{ marginLeft: space.s3 }}>
              <TickCircle ticked={chosen} />
            </View>
          )}
        </View>
      </PlainPressable>
      {hasChildren && onToggleOpen && (
        <TreeCaret name={fendle.name} depth={depth} expanded={isOpen} onToggle={onToggleOpen} />
      )}
    </View>
  )
}
