import { SendIcon } from '../glyphs/icons'
import { PlainPressable } from '../motion/PlainPressable'
import { useTheme } from '../theme/useTheme'
import { GlyphDisc } from './GlyphDisc'

type Props = { label: string; disabled: boolean; onPress(): void; testID: string }

export function SendButton({ label, disabled, onPress, testID }: Props) {
  const { accent, onAccent } = useTheme().color
  return (
    <PlainPressable
      target="chip"
      haptic="send"
      aria-label={label}
      testID={testID}
      disabled={disabled}
      onPress={onPress}
    >
      <GlyphDisc color={accent} idle={disabled}>
        <SendIcon color={onAccent} size={18} />
      </GlyphDisc>
    </PlainPressable>
  )
}
