import { Row, SheetShell } from '@fendles/design'
import { AppSheet } from '@fendles/design/sheets/AppSheet'
import type { Guest } from './eventExtras'

type Props = { visible: boolean; guests: readonly Guest[]; onClose(): void }

export function GuestsSheet({ visible, guests, onClose }: Props) {
  return (
    <AppSheet visible={visible} onClose={onClose} hideHandle>
      <SheetShell title="Guests" onClose={onClose} testID="guests-sheet">
        {guests.map(({ name, isYou, answer }, index) => (
          <Row
            // biome-ignore lint/suspicious/noArrayIndexKey: two guests may have the same name.
            key={index}
            title={isYou ? `${name} (you)` : name}
            trailing={answer}
            accessibilityLabel={`${name}${isYou ? ', you' : ''}, ${answer.toLowerCase()}`}
            last={index === guests.length - 1}
          />
        ))}
      </SheetShell>
    </AppSheet>
  )
}
