import type { OverflowRow } from '@fendles/core/things/overflowMenu'
import { Row } from '../lists/Row'
import { useTheme } from '../theme/useTheme'
import { SheetShell } from './SheetShell'

type Props = { rows: OverflowRow[]; onAction(id: string): void; testID?: string }

/** The "More actions" menu of a detail page. */
export function DocumentOverflowSheet({ rows, onAction, testID }: Props) {
  const { danger } = useTheme().color
  return (
    <SheetShell label="More actions" testID={testID}>
      {rows.map(({ id, label, value }, index) => (
        <Row
          key={id}
          title={label}
          titleColor={id === 'delete' ? danger : undefined}
          trailing={value}
          onPress={() => onAction(id)}
          last={index === rows.length - 1}
          testID={testID && `${testID}-${id}`}
        />
      ))}
    </SheetShell>
  )
}
