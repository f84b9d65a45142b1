import { useNow } from '@fendles/app/base/dates/useNow'
import { appLog } from '@fendles/app/base/frame/appLog'
import { clearMessage } from '@fendles/app/base/frame/appMessage'
import { succeedsOrShowsError } from '@fendles/app/base/frame/succeedsOrShowsError'
import { useClient } from '@fendles/app/base/library/useClient'
import { useRead } from '@fendles/app/base/library/useRead'
import { useNotePageSection } from '@fendles/app/parts/editor/sections/useNotePageSection'
import { useChangeNoteFendles } from '@fendles/app/parts/notes/filing/useChangeNoteFendles'
import { hasFilingFailed } from '@fendles/app/parts/notes/progress/filingState'
import { useProgressByNote } from '@fendles/app/parts/notes/progress/useProgressByNote'
import { useSteadyProgress } from '@fendles/app/parts/notes/progress/useSteadyProgress'
import { useEveryFendle } from '@fendles/app/parts/sharing/everyFendle'
import { fileRefusedNote } from '@fendles/app/parts/sharing/fileRefusedNote'
import {
  type FendleMove,
  fendleMoveStatusOf,
  openFendleMovesRead,
} from '@fendles/client/reads/fendles/fendleMoves'
import type { FilingProgress } from '@fendles/client/reads/fendles/filingProgress'
import { confirmNoteFendles } from '@fendles/client/writes/notes/confirmNoteFendles'
import { markFendleMoveSeen } from '@fendles/client/writes/notes/undoFendleMove'
import type { NoteId } from '@fendles/core/ids/recordId'
import { OTHERS_WOULD_SEE_CODE } from '@fendles/core/wire/othersWouldSee'
import { dismissKeyboardThen } from '@fendles/design/keyboard/dismissKeyboardThen'
import { useTheme } from '@fendles/design/theme/useTheme'
import { useState } from 'react'
import { askAboutRefusedMove, askAboutRefusedNote } from './askAboutProblem'
import { type FilingSheet, NoteFilingSheets } from './NoteFilingSheets'
import { type FendleChangeState, noteTags, TAG, taggedFendles } from './noteTags'
import { useFileAgain, useRefilingProgress } from './useFilingAgain'

type Props = { noteId: NoteId; filing: FilingProgress }

export function NoteFendleTags({ noteId, filing }: Props) {
  const client = useClient()
  const { data: tree } = useEveryFendle()
  const tagged = taggedFendles(filing.fendles, tree, useTheme())
  // The last change of the note's fendles, until the server accepts it or the person sees that it failed.
  const { receipt: move } = useRead(openFendleMovesRead(noteId), fendleMoveStatusOf).data
  const change = useFendleChangeState(move)
  const currentIds = tagged.map(({ id }) => id)
  const changeFendles = useChangeNoteFendles(noteId, currentIds)
  const fileAgain = useFileAgain(noteId)
  const refilingProgress = useRefilingProgress(noteId, filing)
  const progress = useSteadyProgress(useProgressByNote().get(noteId) ?? refilingProgress)
  const [isExpanded, setExpanded] = useState(false)
  const [sheet, setSheet] = useState<FilingSheet | null>(null)

  function open(next: FilingSheet): void {
    // A message at the bottom of the screen would cover the sheet.
    clearMessage()
    dismissKeyboardThen(() => setSheet(next))
  }

  function askAboutMove(refused: FendleMove): void {
    const markSeen = () => {
      client
        .write(markFendleMoveSeen, refused.opId)
        .catch((error) => appLog.warn('filing.mark_seen', { cause: String(error) }))
    }
    const currentNames = tagged.map(({ name }) => name)
    askAboutRefusedMove(refused, currentNames, {
      keep: markSeen,
      retry() {
        markSeen()
        const waitsForConsent = refused.refusedCode === OTHERS_WOULD_SEE_CODE
        if (waitsForConsent) void succeedsOrShowsError(fileRefusedNote(client, refused.opId))
        else void changeFendles(refused.after)
      },
      review() {
        markSeen()
        open({ kind: 'choose' })
      },
    })
  }
  const keep = () => void succeedsOrShowsError(client.write(confirmNoteFendles, noteId))

  const presses: Record<string, () => void> = {
    [TAG.more]: () => setExpanded(true),
    [TAG.fold]: () => setExpanded(false),
    [TAG.keep]: keep,
    [TAG.fileAgain]: () => void succeedsOrShowsError(fileAgain()),
    [TAG.add]: () => open({ kind: 'choose' }),
    [TAG.unsent]: () => dismissKeyboardThen(askAboutRefusedNote),
    [TAG.refused]: () => move && dismissKeyboardThen(() => askAboutMove(move)),
  }
  function press(id: string): void {
    const chosen = tagged.find((filed) => filed.id === id)
    if (chosen) open({ kind: 'fendle', fendle: chosen })
    else presses[id]?.()
  }

  const isGuess = filing.isGuess === 1
  const hasFailed = hasFilingFailed(filing)
  const tags = noteTags({ tagged, isGuess, hasFailed, progress, change, isExpanded })
  useNotePageSection({
    section: { kind: 'tags', label: 'Fendles', tags },
    name: 'fendles',
    onPress: press,
  })
  return (
    <NoteFilingSheets
      noteId={noteId}
      currentIds={currentIds}
      isGuess={isGuess}
      sheet={sheet}
      onSheet={setSheet}
      onKeep={keep}
      onChange={changeFendles}
    />
  )
}

/** Most changes reach the server within this time. Showing "waiting" earlier would only flicker. */
const SHOW_WAITING_AFTER_MS = 2000

function useFendleChangeState(move: FendleMove | null): FendleChangeState | null {
  const showWaitingAt = move ? Date.parse(move.createdAt) + SHOW_WAITING_AFTER_MS : 0
  const now = useNow(move ? [showWaitingAt] : [])
  if (!move) return null
  if (move.state !== 'failed') return now >= showWaitingAt ? 'waiting' : null
  return move.fendlesChangedTo === null ? 'refused' : 'changed elsewhere'
}
