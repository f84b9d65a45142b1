import { EmptyState, HeaderControl } from '@fendles/design'
import { EditIcon, FendlesIcon } from '@fendles/design/glyphs/icons'
import { NotRead } from '@fendles/design/lists/NotRead'
import { ListSelectionMenu } from '@fendles/design/selection/ListSelectionMenu'
import { useState } from 'react'
import { FrameScroll } from '../../frame/chrome/FrameScroll'
import { leaveScreen } from '../../frame/navigation/leaveScreen'
import { ScreenFrame } from '../../frame/ScreenFrame'
import { SelectableNotes } from '../../lists/selection/SelectableNotes'
import { FendleEditor, type FendleEditorSubject } from '../editor/FendleEditor'
import { type Fendle, useFendle } from '../fendleReads'
import { useMarkFendleSeen } from '../fendleSeen'
import { FendleBody } from './FendleBody'
import { FendlePath } from './FendlePath'
import { FendleViewSwitch } from './FendleViewSwitch'
import { useFendlePage } from './useFendlePage'
import { useFendleView } from './useFendleView'

const FENDLES = '/fendles'

/** One fendle with all that lies in it. */
export function FendleScreen({ fendleId }: { fendleId: string }) {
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
  const [edited, setEdited] = useState<FendleEditorSubject | null>(null)
  return (
    <SelectableNotes notes={page.notes} fendle={fendle}>
      <ScreenFrame
        testID="fendle-page"
        title={icon ? `${icon} ${name}` : name}
        eyebrow={<FendlePath fendleId={id} />}
        back={FENDLES}
        controls={
          <>
            <FendleViewSwitch view={view} onSelect={setView} />
            <HeaderControl
              glyph={EditIcon}
              label="Edit fendle"
              onPress={() => setEdited({ kind: 'fendle', id })}
              testID="edit-fendle"
            />
            <ListSelectionMenu />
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
    </SelectableNotes>
  )
}
