import { GlassCard } from '@fendles/design/cards/GlassCard'
import { type Receipt, ReceiptRow } from '@fendles/design/messages/ReceiptRow'
import { useState } from 'react'
import type { GalleryPageProps } from '../galleryPages'
import { Section } from '../Section'

const RECEIPTS: Receipt[] = [
  { id: 'a', title: 'Filed “Plum tart” to Cooking', undoNote: 'Puts it back in your inbox' },
  { id: 'b', title: 'Filed 2 notes to Travel' },
  { id: 'c', title: 'Merged two places' },
]

export function ReceiptsPage({ theme, report }: GalleryPageProps) {
  const [dismissed, setDismissed] = useState<string[]>([])
  const samples = { One: RECEIPTS.slice(0, 1), Several: RECEIPTS }
  return Object.entries(samples).map(([title, receipts]) => (
    <Section key={title} theme={theme} title={title}>
      <GlassCard>
        <ReceiptRow
          receipts={receipts.filter(({ id }) => !dismissed.includes(id))}
          onUndo={({ id }) => report(`undo ${id}`)}
          onWhatChanged={() => report('what changed')}
          onOpen={({ id }) => report(`open ${id}`)}
          onDismiss={(gone) => setDismissed(gone.map(({ id }) => id))}
          transparent
          mode={theme.mode}
        />
      </GlassCard>
    </Section>
  ))
}
