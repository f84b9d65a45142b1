import type { FendleMove } from '@fendles/client/reads/fendleMoves'
import type { FilingProgress } from '@fendles/client/reads/filingProgress'
import { confirmNoteFendles } from '@fendles/client/writes/notes/confirmNoteFendles'
import { markFendleMoveSeen } from '@fendles/client/writes/notes/undoFendleMove'
import { failure } from '@fendles/core/wording/failure'
import { dismissKeyboardThen } from '@fendles/design/keyboard/dismissKeyboardThen'
import { useState } from 'react'
import { useNoteWays } from '../capture/way/useNoteWays'
import { useSteadyWay } from '../capture/way/useSteadyWay'
import { usePhoneSection } from '../editor/sections/usePhoneSection'
import { useFendleTree } from '../fendles/fendleReads'
import { appLog } from '../frame/appLog'
import { showMessage } from '../frame/appMessage'
import { useClient } from '../library/useClient'
import { askAboutRefusedMove, askAboutUnsentNote } from './askAboutProblem'
import { useFendleChangeState, useOpenFendleMove } from './fendleChangeState'
import { type FilingSheet, NoteFilingSheets } from './NoteFilingSheets'
import { noteQuestion, type QuestionPress } from './noteQuestion'
import { filedPlaces, noteTags, TAG } from './noteTags'
import { useChangeNoteFendles } from './useChangeNoteFendles'
import { useFilingAgain } from './useFilingAgain'

type Props = { noteId: string; filing: FilingProgress }

/** Shows in the note's page on which fendles the note is, and changes them. */
export function NoteFendleTags({ noteId, filing }: Props) {
  const client = useClient()
  const { data: tree } = useFendleTree()
  const places = filedPlaces(filing.fendles, tree)
  const move = useOpenFendleMove(noteId)
  const change = useFendleChangeState(move)
  const changeFendles = useChangeNoteFendles(noteId)
  const { way: wayAgain, fileAgain } = useFilingAgain(noteId, filing)
  const way = useSteadyWay(useNoteWays().get(noteId) ?? wayAgain)
  const [isExpanded, setExpanded] = useState(false)
  const [sheet, setSheet] = useState<FilingSheet | null>(null)

  function changeTo(ids: readonly string[]): void {
    const current = places.map(({ id }) => id)
    void changeFendles({
      added: ids.filter((id) => !current.includes(id)),
      removed: current.filter((id) => !ids.includes(id)),
    })
  }
  function askAboutMove(refused: FendleMove): void {
    const keep = () => {
      client
        .write(markFendleMoveSeen, refused.opId)
        .catch((error) => appLog.warn('filing.mark_seen', { cause: String(error) }))
    }
    askAboutRefusedMove(refused, {
      keep,
      retry() {
        keep()
        changeTo(refused.after)
      },
      review() {
        keep()
        setSheet({ kind: 'choose' })
      },
    })
  }
  function press(id: string): void {
    const place = places.find((filed) => filed.id === id)
    if (id === TAG.more || id === TAG.fold) setExpanded(id === TAG.more)
    else if (id === TAG.unsent) askAboutUnsentNote()
    else if (id === TAG.refused && move) askAboutMove(move)
    else if (id === TAG.add) setSheet({ kind: 'choose' })
    else if (place) setSheet({ kind: 'fendle', place })
  }
  const answers: Record<QuestionPress, () => Promise<void>> = {
    keep: () => client.write(confirmNoteFendles, noteId),
    fileAgain,
  }
  const answer = (key: QuestionPress) => {
    answers[key]().catch(() => showMessage({ kind: 'failure', text: NOT_SAVED }))
  }

  const tags = noteTags({ places, way, change, isExpanded })
  usePhoneSection({
    section: { kind: 'tags', label: 'Fendles', tags },
    order: 10,
    isBefore: true,
    onPress: (id) => dismissKeyboardThen(() => press(id), 'leaving'),
  })
  const question = way ? null : noteQuestion(filing)
  usePhoneSection(
    question && {
      section: question.section,
      order: 11,
      isBefore: true,
      onPress: () => answer(question.press),
    },
  )
  return (
    <NoteFilingSheets
      noteId={noteId}
      places={places}
      isGuess={filing.isGuess === 1}
      sheet={sheet}
      onSheet={setSheet}
      onKeep={() => answer('keep')}
      onChange={changeFendles}
    />
  )
}

const NOT_SAVED = failure({ verb: 'save', object: 'that' })
