import { BottomSheetBackdrop, type BottomSheetBackdropProps } from '@gorhom/bottom-sheet'
import { Pressable, StyleSheet } from 'react-native'

type Props = BottomSheetBackdropProps & { label: string; onPress(): void }

export function SheetBackdrop({ label, onPress, ...sheet }: Props) {
  return (
    <BottomSheetBackdrop
      {...sheet}
      opacity={0.32}
      appearsOnIndex={0}
      disappearsOnIndex={-1}
      // `onPress` closes the sheet, so the backdrop mustn't close it as well.
      pressBehavior="none"
      accessible={false}
      accessibilityRole={null}
      accessibilityLabel={null}
    >
      <Pressable
        role="button"
        aria-label={label}
        tabIndex={-1}
        onPress={onPress}
        style={StyleSheet.absoluteFill}
      />
    </BottomSheetBackdrop>
  )
}
