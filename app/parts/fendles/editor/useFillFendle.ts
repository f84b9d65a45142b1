import { isAiConsentRequired } from '@fendles/app/base/api/aiConsent'
import { api } from '@fendles/app/base/api/api'
import { failureWording } from '@fendles/app/base/api/failureWording'
import { showMessage } from '@fendles/app/base/frame/appMessage'
import { openCatchUp } from '@fendles/app/base/frame/navigation/openCatchUp'
import { useClient } from '@fendles/app/base/library/useClient'
import { useAiConsent } from '@fendles/app/base/person/aiConsent'
import { showAiOffMessage } from '@fendles/app/base/person/aiOffMessage'
import type { LibraryClient } from '@fendles/client/library/libraryClient'
import { fendleTreeRead } from '@fendles/client/reads/fendles/fendleTree'
import { readOnce } from '@fendles/client/reads/makeRead'
import { readUnfinishedEdits, type UnfinishedEdit } from '@fendles/client/writes/unfinishedEdits'
import { aiOff } from '@fendles/core/wording/aiOff'
import { useSheetOpenNow } from '@fendles/design/sheets/useSheetOpenNow'
import { useState } from 'react'
import { refreshLibrarian } from '../../librarian/librarianReads'
import type { Fendle } from '../fendleReads'
import { FENDLE_FILL_FAILED, fendleFillOutcomeLine, fendleFillRowState } from './fendleFill'

/** Searches for notes that belong on a fendle. */
export function useFillFendle(fendle: Fendle, onFound: (changeSetId: string) => void) {
  const client = useClient()
  const isAiOff = useAiConsent() === 'off'
  const [isWorking, setWorking] = useState(false)
  const [outcome, setOutcome] = useState<string | null>(null)
  const isOpenNow = useSheetOpenNow()

  async function find(): Promise<void> {
    if (isAiOff) return tellAiOff()
    setWorking(true)
    setOutcome(null)
    try {
      // The server may not know the fendle yet.
      await client.send()
      const answer = await api.fillFendle(fendle.id, await asTyped(client, fendle))
      setOutcome(fendleFillOutcomeLine(answer))
      if (answer.changeSetId !== null) showResult(answer.changeSetId)
    } catch (error) {
      if (isAiConsentRequired(error)) tellAiOff()
      else setOutcome(failureWording(error, FAILED))
    }
    setWorking(false)
  }

  /** If the sheet was closed in the meantime, offers the result in a message instead of opening it. */
  function showResult(changeSetId: string): void {
    void refreshLibrarian()
    if (isOpenNow()) {
      onFound(changeSetId)
      return
    }
    const action = { label: 'Look', onPress: openCatchUp }
    showMessage({ kind: 'receipt', text: `Found notes for ${fendle.name}`, action })
  }
  return { row: fendleFillRowState({ isWorking, outcome }), find }
}

/** The fendle's name and description, including typed text that isn't saved yet. */
async function asTyped({ db }: LibraryClient, { id, ...onScreen }: Fendle) {
  const edits = await readUnfinishedEdits(db)
  const stored = (await readOnce(db, fendleTreeRead())).find((fendle) => fendle.id === id)
  const typed = (kind: UnfinishedEdit['kind']) =>
    edits.find((edit) => edit.kind === kind && 'id' in edit && edit.id === id)?.text
  const { name, description } = stored ?? onScreen
  return {
    name: typed('fendle name')?.trim() || name,
    description: typed('fendle description') ?? description,
  }
}

const FAILED = { offline: 'This needs a connection', otherwise: FENDLE_FILL_FAILED }
const tellAiOff = () => showAiOffMessage(aiOff.needs('Finding notes'))
