import { FrameScroll } from '@fendles/app/base/frame/chrome/FrameScroll'
import { leaveScreen } from '@fendles/app/base/frame/navigation/leaveScreen'
import { openNewNote } from '@fendles/app/base/frame/navigation/openNewNote'
import { ScreenFrame } from '@fendles/app/base/frame/ScreenFrame'
import { useWasEverTrue } from '@fendles/app/base/library/useWasEverTrue'
import {
  FendleEditor,
  type FendleEditorSubject,
} from '@fendles/app/parts/fendles/editor/FendleEditor'
import type { Fendle } from '@fendles/app/parts/fendles/fendleReads'
import { useMarkFendleSeen } from '@fendles/app/parts/fendles/fendleSeen'
import { SelectableList } from '@fendles/app/parts/lists/selection/SelectableList'
import {
  type SelectableRow,
  selectableTask,
} from '@fendles/app/parts/lists/selection/selectableRow'
import { useEveryFendle } from '@fendles/app/parts/sharing/everyFendle'
import { openShareWindow } from '@fendles/app/parts/sharing/openSharing'
import { useCanShareFendles } from '@fendles/app/parts/sharing/useSharing'
import { useUnfolded } from '@fendles/app/parts/tasks/unfolded'
import { isInboxFendle } from '@fendles/core/fendles/inboxFendle'
import type { FendleId } from '@fendles/core/ids/recordId'
import { linesUnder } from '@fendles/core/tasks/checklists/checklistLines'
import { HeaderControl } from '@fendles/design'
import { FendlesIcon, MoreIcon } from '@fendles/design/glyphs/icons'
import { CouldNotRead } from '@fendles/design/lists/CouldNotRead'
import { showActionMenu } from '@fendles/design/menus/showActionMenu'
import { useBeginSelection } from '@fendles/design/selection/useBeginSelection'
import { useState } from 'react'
import { FendleNotHere } from '../shared/FendleNotHere'
import { SharedFendlePage } from '../shared/SharedFendlePage'
import type { BodyItem } from './bodyItems'
import { FendleBody } from './FendleBody'
import { FendlePath } from './FendlePath'
import { FendleViewSwitch } from './FendleViewSwitch'
import { useFendlePage } from './useFendlePage'
import { useFendleView } from './useFendleView'

const FENDLES = '/fendles'

type Props = {
  fendleId: FendleId
  /** The person has just accepted an invitation to the fendle, so it may still be downloading. */
  isArriving: boolean
}

export function FendleScreen({ fendleId, isArriving }: Props) {
  const { data: tree, isFetched, isError, refetch } = useEveryFendle()
  const fendle = tree.byId.get(fendleId)
  const hasArrived = useWasEverTrue(fendle !== undefined)
  useMarkFendleSeen(fendleId)
  if (fendle?.ownerId) return <SharedFendlePage fendle={fendle} />
  if (fendle) return <FendlePage fendle={fendle} />
  const isOnItsWay = isArriving && !hasArrived
  return (
    <ScreenFrame title="" back={FENDLES}>
      <FrameScroll>
        {isError && <CouldNotRead glyph={FendlesIcon} object="that fendle" onRetry={refetch} />}
        {(isFetched || isOnItsWay) && <FendleNotHere fendleId={fendleId} isOnItsWay={isOnItsWay} />}
      </FrameScroll>
    </ScreenFrame>
  )
}

function FendlePage({ fendle }: { fendle: Fendle }) {
  const { id, name, icon } = fendle
  const { view, setView } = useFendleView(id)
  const page = useFendlePage(id)
  const unfolded = useUnfolded()
  const [edited, setEdited] = useState<FendleEditorSubject | null>(null)
  return (
    <SelectableList
      rows={selectableRows(page.items, unfolded)}
      readAll={page.read.readAll}
      hasMore={page.read.hasMore}
      of={page.scope}
    >
      <ScreenFrame
        testID="fendle-page"
        title={icon ? `${icon} ${name}` : name}
        eyebrow={<FendlePath fendleId={id} />}
        back={FENDLES}
        controls={
          <>
            <FendleViewSwitch view={view} onSelect={setView} />
            <FendleMenu fendle={fendle} onEdit={() => setEdited({ kind: 'fendle', id })} />
          </>
        }
      >
        {view && <FendleBody fendle={fendle} view={view} page={page} />}
      </ScreenFrame>
      <FendleEditor
        subject={edited}
        onClose={() => setEdited(null)}
        onDeleted={() => leaveScreen(FENDLES)}
      />
    </SelectableList>
  )
}

type FendleMenuProps = { fendle: Fendle; onEdit(): void }

function FendleMenu({ fendle: { id, name, parentId }, onEdit }: FendleMenuProps) {
  const select = useBeginSelection()
  const canShare = useCanShareFendles() && !isInboxFendle({ name, parentId })
  const actions = [
    { label: 'New note', run: () => openNewNote({ fendleId: id }) },
    { label: 'Edit fendle', run: onEdit },
    ...(canShare
      ? [{ label: 'Share…', run: () => openShareWindow({ target: { kind: 'fendle', id }, name }) }]
      : []),
    ...(select ? [{ label: 'Select items', run: select }] : []),
  ]
  return (
    <HeaderControl
      glyph={MoreIcon}
      label="More fendle actions"
      onPress={() => showActionMenu(actions)}
      testID="fendle-menu"
    />
  )
}

function selectableRows(
  items: readonly BodyItem[],
  unfolded: ReadonlySet<string>,
): SelectableRow[] {
  return items.flatMap((item): SelectableRow[] => {
    if (item.kind === 'note') return [{ id: item.note.id }]
    if (item.kind !== 'task') return []
    const { task } = item.entry.row
    const lines = linesUnder(item.entry, unfolded.has(task.id)).map(({ subtask }) => subtask)
    const { noteId } = task
    return [task, ...lines].map(({ id, state }) => selectableTask({ id, state, noteId }))
  })
}
