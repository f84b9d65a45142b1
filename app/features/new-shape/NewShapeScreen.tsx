import { noteTitlesRead, titlesById } from '@fendles/client/reads/notes/noteTitles'
import { shapeRequestFor } from '@fendles/core/librarian/planState'
import { toggled } from '@fendles/core/values/toggled'
import { newShape } from '@fendles/core/wording/newShape'
import { FendlesIcon } from '@fendles/design/glyphs/icons'
import { CouldNotRead } from '@fendles/design/lists/CouldNotRead'
import { untouchable } from '@fendles/design/motion/untouchable'
import { PageSkeleton } from '@fendles/design/skeleton/PageSkeleton'
import { useReadWait } from '@fendles/design/skeleton/useReadWait'
import { useEffect, useRef, useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { FrameList } from '../../base/frame/chrome/FrameList'
import { useLeaveIfInFront } from '../../base/frame/navigation/useLeaveIfInFront'
import { ScreenFrame } from '../../base/frame/ScreenFrame'
import { useRead } from '../../base/library/useRead'
import { askPutBack, askSetAsidePlan, startUseShape } from './newShapeActions'
import { useNewShape, useOldFendles } from './newShapeReads'
import { PlanRowView } from './PlanRowView'
import { planRows } from './planRows'
import { ShapeFoot } from './ShapeFoot'
import { ShapeHead } from './ShapeHead'

type Props = {
  changeSetId: string
  /** The person has pressed "Undo" for this plan on the home screen. */
  startPutBack: boolean
}

export function NewShapeScreen({ changeSetId, startPutBack }: Props) {
  const { state, actions, shape, tree, readAgain } = useNewShape(changeSetId)
  const [folded, setFolded] = useState<ReadonlySet<string>>(new Set())
  const [opened, setOpened] = useState<ReadonlySet<string>>(new Set())
  /** Whether notes that don't fit into the new shape are taken off their fendles. */
  const [unfile, setUnfile] = useState(false)
  const old = useOldFendles(changeSetId, shapeRequestFor(actions, unfile).apply)
  const rows = planRows({ state, tree, old, folded, opened })
  const noteIds = rows.flatMap((row) => (row.kind === 'note' ? row.noteId : []))
  const { data: titles } = useRead(noteIds.length > 0 ? noteTitlesRead(noteIds) : null, titlesById)
  const isApplied = state.kind === 'applied' || state.kind === 'partial'
  const isUsed = isApplied || state.kind === 'undoing'
  // `startPutBack` comes from the page's address and stays set, but the person is asked only once.
  const hasAsked = useRef(false)
  useEffect(() => {
    if (!startPutBack || !isApplied || hasAsked.current) return
    hasAsked.current = true
    askPutBack(changeSetId)
  }, [startPutBack, isApplied, changeSetId])

  const isWorking = state.kind === 'applying' || state.kind === 'undoing'
  const plan = { changeSetId, actions }
  const leave = useLeaveIfInFront('/')
  return (
    <View style={styles.page}>
      <ScreenFrame title={isUsed ? newShape.receiptTitle : newShape.title} back="/">
        <FrameList
          data={rows}
          keyExtractor={({ key }) => key}
          extraData={[titles, unfile, isWorking]}
          head={
            <ShapeHead
              state={state}
              shape={shape}
              tree={tree}
              unfile={state.kind === 'open' ? unfile : tree.unfiled !== null}
            />
          }
          foot={
            state.kind === 'loading' || state.kind === 'error' ? (
              <PlanPlaceholder isMissing={state.kind === 'error'} onRetry={readAgain} />
            ) : undefined
          }
          renderRow={(row) => (
            <View {...(isWorking && untouchable)} style={isWorking && styles.resting}>
              <PlanRowView
                row={row}
                titles={titles}
                isUsed={isUsed}
                unfile={state.kind === 'open' ? unfile : null}
                onUnfile={setUnfile}
                onFold={(key) => setFolded(toggled(folded, key))}
                onOpen={(key) => setOpened(toggled(opened, key))}
              />
            </View>
          )}
        />
      </ScreenFrame>
      <ShapeFoot
        state={state}
        onUse={() => startUseShape({ ...plan, unfile: unfile || state.kind === 'partial' })}
        onSetAside={() => askSetAsidePlan(plan, leave)}
        onPutBack={() => askPutBack(changeSetId)}
      />
    </View>
  )
}

type PlaceholderProps = { isMissing: boolean; onRetry(): void }

function PlanPlaceholder({ isMissing, onRetry }: PlaceholderProps) {
  const isWaiting = useReadWait(!isMissing)
  if (isMissing) return <CouldNotRead glyph={FendlesIcon} object="this plan" onRetry={onRetry} />
  return isWaiting ? <PageSkeleton rows={6} /> : null
}

const styles = StyleSheet.create({
  page: { flex: 1 },
  /** The plan can't be changed while it is being applied. */
  resting: { opacity: 0.5 },
})
