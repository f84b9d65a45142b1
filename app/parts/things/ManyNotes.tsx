import type { ThingId } from '@fendles/core/ids/recordId'
import { count } from '@fendles/core/wording/count'
import { LongRows } from '@fendles/design/lists/LongRows'
import type { ReactNode } from 'react'
import { openNotesMentioning } from '../../base/frame/navigation/openNotesMentioning'
import { LinkRow } from '../documents/LinkRow'

/** How many notes a thing's page shows. There can be thousands, so a separate page lists them all. */
export const SHOWN_NOTES = 50

type Props<Row> = { thingId: ThingId; rows: readonly Row[]; renderRow(row: Row): ReactNode }

export function ManyNotes<Row>({ thingId, rows, renderRow }: Props<Row>) {
  return (
    <>
      <LongRows rows={rows.slice(0, SHOWN_NOTES)} renderRow={renderRow} />
      {rows.length > SHOWN_NOTES && (
        <LinkRow
          title={`All ${count(rows.length, 'note')}`}
          onPress={() => openNotesMentioning(thingId)}
          testID="all-notes"
        />
      )}
    </>
  )
}
