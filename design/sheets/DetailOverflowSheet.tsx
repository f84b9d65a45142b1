import { type OverflowMenuThing, overflowMenuRows } from '@fendles/core/things/overflowMenu'
import { DocumentOverflowSheet } from './DocumentOverflowSheet'

type Props = OverflowMenuThing & { onAction(id: string): void; testID?: string }

/** The overflow menu that most saved things share. */
export function DetailOverflowSheet({
  onAction,
  testID = 'detail-overflow-sheet',
  ...thing
}: Props) {
  return (
    <DocumentOverflowSheet rows={overflowMenuRows(thing)} onAction={onAction} testID={testID} />
  )
}
