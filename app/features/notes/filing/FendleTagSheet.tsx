import { Row, SheetShell } from '@fendles/design'
import { PlainPressable } from '@fendles/design/motion/PlainPressable'
import { useLastValueWhileClosing } from '@fendles/design/pickers/useLastValueWhileClosing'
import { AppSheet } from '@fendles/design/sheets/AppSheet'
import { useTheme } from '@fendles/design/theme/useTheme'
import { FendlePreviewCard } from './FendlePreviewCard'
import type { TaggedFendle } from './noteTags'
import { useFendlePreview } from './useFendlePreview'

export type TagChoice = 'keep' | 'open' | 'move' | 'remove'

type Props = {
  fendle: TaggedFendle | null
  isGuess: boolean
  onChoose(choice: TagChoice, fendle: TaggedFendle): void
  onClose(): void
}

export function FendleTagSheet({ fendle, isGuess, onChoose, onClose }: Props) {
  const { danger } = useTheme().color
  const shown = useLastValueWhileClosing(fendle !== null, fendle)
  const asksToKeep = useLastValueWhileClosing(fendle !== null, isGuess)
  const preview = useFendlePreview(shown?.id ?? null)
  const choose = (choice: TagChoice) => () => shown && onChoose(choice, shown)
  return (
    <AppSheet
      // Wait until the notes or their placeholder can be shown. Adding them later would move the rows while the person
      // taps.
      visible={fendle !== null && preview.canShow}
      onClose={onClose}
      backdropAccessibilityLabel="Close fendle preview"
    >
      {shown && (
        <SheetShell label={shown.name} testID="fendle-tag-sheet">
          <PlainPressable
            target="row"
            role="link"
            aria-label={`Open ${shown.name} fendle`}
            onPress={choose('open')}
          >
            <FendlePreviewCard fendle={shown} preview={preview} />
          </PlainPressable>
          {asksToKeep && <Row title="Keep here" onPress={choose('keep')} />}
          <Row title="Open fendle" onPress={choose('open')} />
          <Row title="Move to another fendle" onPress={choose('move')} />
          <Row
            title="Remove from this fendle"
            titleColor={danger}
            onPress={choose('remove')}
            last
          />
        </SheetShell>
      )}
    </AppSheet>
  )
}
