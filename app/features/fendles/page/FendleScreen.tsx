import { FrameScroll } from '@fendles/app/base/frame/chrome/FrameScroll'
import { leaveScreen } from '@fendles/app/base/frame/navigation/leaveScreen'
import { ScreenFrame } from '@fendles/app/base/frame/ScreenFrame'
import {
  FendleEditor,
  type FendleEditorSubject,
} from '@fendles/app/parts/fendles/editor/FendleEditor'
import type { Fendle } from '@fendles/app/parts/fendles/fendleReads'
import { useMarkFendleSeen } from '@fendles/app/parts/fendles/fendleSeen'
import { SelectableList } from '@fendles/app/parts/lists/selection/SelectableList'
import { useEveryFendle } from '@fendles/app/parts/sharing/everyFendle'
import { useUnfolded } from '@fendles/app/parts/tasks/unfolded'
import type { FendleId } from '@fendles/core/ids/recordId'
import { FendlesIcon } from '@fendles/design/glyphs/icons'
import { CouldNotRead } from '@fendles/design/lists/CouldNotRead'
import { useState } from 'react'
import { FendleNotHere } from '../shared/FendleNotHere'
import { SharedFendlePage } from '../shared/SharedFendlePage'
import { FendleBody } from './FendleBody'
import { FendleMenu } from './FendleMenu'
import { FendlePath } from './FendlePath'
import { FendleViewSwitch } from './FendleViewSwitch'
import { selectableRows } from './selectableRows'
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

function useWasEverTrue(value: boolean): boolean {
  const [wasTrue, setWasTrue] = useState(value)
  if (value && !wasTrue) setWasTrue(true)
  return value || wasTrue
}

function FendlePage({ fendle }: { fendle: Fendle }) {
  const { id, name, icon } = fendle
  const { view, setView } = useFendleView(id)
  const page = useFendlePage(id)
  const unfolded = useUnfolded()
  const [edited, setEdited] = useState<FendleEditorSubject | null>(null)
  return (
    <SelectableList rows={selectableRows(page.items, unfolded)} of={page.scope}>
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
