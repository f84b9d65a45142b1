import { fendlePigment } from '@fendles/app/parts/fendles/fendlePigment'
import type { Fendle } from '@fendles/app/parts/fendles/fendleReads'
import { FaceStack } from '@fendles/app/parts/sharing/FaceStack'
import type { FendleTree } from '@fendles/core/fendles/fendleTree'
import type { FendleId } from '@fendles/core/ids/recordId'
import type { SharingLine } from '@fendles/core/sharing/sharingLine'
import { count } from '@fendles/core/wording/count'
import { FendlesIcon, NotesKindIcon } from '@fendles/design/glyphs/icons'
import { useTheme } from '@fendles/design/theme/useTheme'
import type { NameRowProps } from './NameListProps'
import { NameRow, RowMetric } from './NameRow'

type FendleRowProps = NameRowProps<FendleId> & {
  fendle: Fendle
  tree: FendleTree<Fendle>
  /** Undefined until the notes have been counted. */
  noteCount: number | undefined
  /** Null if nobody else can see the fendle. */
  sharing: SharingLine | null
  /** For a row that is only shown because a fendle below it matches the search: the path to that fendle. */
  matchPath: readonly Fendle[] | undefined
  onEdit(id: string): void
}

export function FendleRow(props: FendleRowProps) {
  const { fendle, tree, noteCount, sharing, matchPath, onEdit, ...rowProps } = props
  const { id, name, icon } = fendle
  const { ink } = useTheme().color
  const childCount = tree.childrenOf(id).length
  return (
    <NameRow
      {...rowProps}
      id={id}
      name={icon ? `${icon} ${name}` : name}
      marker={fendlePigment(tree, id)?.fill ?? ink}
      spokenLabel={spokenRow({ name, noteCount, childCount, sharing, matchPath })}
      onHold={() => onEdit(id)}
      testID={`fendle-row-${id}`}
    >
      <RowMetric glyph={NotesKindIcon} figure={noteCount} />
      <RowMetric glyph={FendlesIcon} figure={childCount || undefined} />
      {sharing && <FaceStack people={sharing.faces} spokenLabel={sharing.spokenLabel} size="xs" />}
    </NameRow>
  )
}

type Spoken = Pick<FendleRowProps, 'noteCount' | 'sharing' | 'matchPath'> & {
  name: string
  childCount: number
}

/** For example "Trips, 12 notes, 3 fendles". */
function spokenRow({ name, noteCount, childCount, sharing, matchPath }: Spoken): string {
  const holds = [
    noteCount !== undefined && count(noteCount, 'note'),
    childCount > 0 && count(childCount, 'fendle'),
    sharing?.spokenLabel,
    matchPath && `matching ${matchPath.map((step) => step.name).join(', ')}`,
  ]
  return [name, ...holds].filter(Boolean).join(', ')
}
