import { type ShelfKind, shelfNouns } from '@fendles/app/parts/things/shelfNouns'
import { count } from '@fendles/core/wording/count'
import { kindGlyphs } from '@fendles/design/glyphs/kindGlyphs'
import { kindMark } from '@fendles/design/theme/theme'
import { useTheme } from '@fendles/design/theme/useTheme'
import type { NameRowProps } from '../levels/NameListProps'
import { NameRow } from '../levels/NameRow'
import { RowMetrics } from '../levels/RowMetrics'
import type { ShelfRow } from './libraryView'

type Props = NameRowProps<ShelfKind> & { row: ShelfRow }

export function ShelfName({ row, ...rowProps }: Props) {
  const { id, name, count: total } = row
  const theme = useTheme()
  return (
    <NameRow
      {...rowProps}
      id={id}
      name={name}
      marker={kindMark(theme, id)}
      spokenLabel={`${name}, ${count(total, shelfNouns[id])}`}
      testID={`shelf-${id}`}
    >
      <RowMetrics metrics={[{ glyph: kindGlyphs[id], figure: total }]} />
    </NameRow>
  )
}
