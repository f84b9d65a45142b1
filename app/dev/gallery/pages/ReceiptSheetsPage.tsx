import { ChangeList } from '@fendles/app/features/librarian/changes/ChangeList'
import { overflowMenuRows } from '@fendles/core/things/overflowMenu'
import { ListGroup, Row } from '@fendles/design'
import { GlassCard } from '@fendles/design/cards/GlassCard'
import { type Receipt, ReceiptRow } from '@fendles/design/messages/ReceiptRow'
import { AppSheet } from '@fendles/design/sheets/AppSheet'
import { DocumentOverflowSheet } from '@fendles/design/sheets/DocumentOverflowSheet'
import { DuplicateSaveSheet } from '@fendles/design/sheets/DuplicateSaveSheet'
import { useState } from 'react'
import { sampleChanges } from '../../previews/sampleChanges'
import type { GalleryPageProps } from '../galleryPageProps'
import { Section } from '../Section'

const RECEIPTS: Receipt[] = [
  { id: 'r1', title: 'Filed 5 places into Travel / Japan' },
  { id: 'r2', title: 'Made 4 tasks from "weekend ideas"' },
  { id: 'r3', title: 'Moved masala dosa into Cooking / Breakfast' },
]

const SOURCES = [
  { id: 'ig', label: 'Instagram', isNew: false },
  { id: 'eater', label: 'Eater', isNew: false },
  { id: 'maps', label: 'Maps', isNew: false },
  { id: 'maren', label: '"maren said go"', isNew: true },
]

const PLACE_MENU = overflowMenuRows({ kind: 'place', hasLink: true, canEdit: true })

type OpenSheet = 'changes' | 'saved again' | 'more'

export function ReceiptSheetsPage({ report }: GalleryPageProps) {
  const [open, setOpen] = useState<OpenSheet | null>(null)
  const close = () => setOpen(null)
  return (
    <>
      {[RECEIPTS.slice(0, 1), RECEIPTS].map((receipts) => (
        <Section key={receipts.length} title={receipts.length === 1 ? 'One change' : 'Several'}>
          <GlassCard>
            <ReceiptRow
              receipts={receipts}
              onUndo={({ id }) => report(`undo ${id}`)}
              onShowChanges={() => setOpen('changes')}
              onOpen={() => setOpen('changes')}
              onDismiss={() => report('dismissed')}
            />
          </GlassCard>
        </Section>
      ))}
      <Section title="Sheets">
        <ListGroup>
          <Row title="What changed" chevron onPress={() => setOpen('changes')} />
          <Row title="Saved again" chevron onPress={() => setOpen('saved again')} />
          <Row title="More actions" chevron last onPress={() => setOpen('more')} />
        </ListGroup>
      </Section>
      <AppSheet visible={open === 'changes'} onClose={close} hideHandle>
        <ChangeList
          days={sampleChanges}
          isRead
          isError={false}
          refetch={() => {}}
          readMore={() => {}}
          undo={() => {}}
          reasons={new Map()}
          onClose={close}
        />
      </AppSheet>
      <AppSheet visible={open === 'saved again'} onClose={close}>
        <DuplicateSaveSheet
          thingName="monk"
          thingMeta="Place · Kyoto"
          thingImage={null}
          sources={SOURCES}
          onAccept={close}
          onDecline={close}
        />
      </AppSheet>
      <AppSheet visible={open === 'more'} onClose={close}>
        <DocumentOverflowSheet rows={PLACE_MENU} onAction={close} />
      </AppSheet>
    </>
  )
}
