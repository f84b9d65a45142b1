import type { FendleId } from '@fendles/core/ids/recordId'
import { EmptyState } from '@fendles/design'
import { FendlesIcon } from '@fendles/design/glyphs/icons'
import { NotRead } from '@fendles/design/lists/NotRead'
import { useState } from 'react'
import { FrameScroll } from '../../../base/frame/chrome/FrameScroll'
import { leaveScreen } from '../../../base/frame/navigation/leaveScreen'
import { ScreenFrame } from '../../../base/frame/ScreenFrame'
import { FendleEditor, type FendleEditorSubject } from '../../../parts/fendles/editor/FendleEditor'
import { type Fendle, useFendle } from '../../../parts/fendles/fendleReads'
import { useMarkFendleSeen } from '../../../parts/fendles/fendleSeen'
import { SelectableList } from '../../../parts/lists/selection/SelectableList'
import { useUnfolded } from '../../../parts/tasks/unfolded'
import { FendleBody } from './FendleBody'
import { FendleMenu } from './FendleMenu'
import { FendlePath } from './FendlePath'
import { FendleViewSwitch } from './FendleViewSwitch'
import { selectableRows } from './selectableRows'
import { useFendlePage } from './useFendlePage'
import { useFendleView } from './useFendleView'

const FENDLES = '/fendles'

/** One fendle with all that lies in it. */
export function FendleScreen({ fendleId }: { fendleId: FendleId }) {
  const { data: fendle, isFetched, isError, refetch } = useFendle(fendleId)
  useMarkFendleSeen(fendleId)
  if (fendle) return <FendlePage fendle={fendle} />
  return (
    <ScreenFrame title="" back={FENDLES}>
      <FrameScroll>
        {isError && <NotRead glyph={FendlesIcon} object="that fendle" onRetry={refetch} />}
        {isFetched && <EmptyState glyph={FendlesIcon} headline="This fendle is no longer here" />}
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
    <SelectableList rows={selectableRows(page.items, unfolded)} of={page.scope}>
      <ScreenFrame
        testID="fendle-page"
        title={icon ? `${icon} ${name}` : name}
        eyebrow={<FendlePath fendleId={id} />}
        back={FENDLES}
        controls={
          <>
            <FendleViewSwitch view={view} onSelect={setView} />
            <FendleMenu fendleId={id} onEdit={() => setEdited({ kind: 'fendle', id })} />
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
