import { isAiConsentRequired } from '@fendles/app/base/api/aiConsent'
import { api } from '@fendles/app/base/api/api'
import { failureWording } from '@fendles/app/base/api/failureWording'
import { showMessage } from '@fendles/app/base/frame/appMessage'
import { openCatchUp } from '@fendles/app/base/frame/navigation/openCatchUp'
import { useClient } from '@fendles/app/base/library/useClient'
import { useAiConsent } from '@fendles/app/base/person/aiConsent'
import { showAiOffMessage } from '@fendles/app/base/person/aiOffMessage'
import type { LibraryClient } from '@fendles/client/library/libraryClient'
import { fendleTreeRead } from '@fendles/client/reads/fendleReads'
import { readOnce } from '@fendles/client/reads/makeRead'
import { readUnfinishedEdits, type UnfinishedEdit } from '@fendles/client/writes/unfinishedEdits'
import { aiOff } from '@fendles/core/wording/aiOff'
import { useSheetOpenNow } from '@fendles/design/sheets/useSheetOpenNow'
import { useState } from 'react'
import { refreshLibrarian } from '../../librarian/librarianReads'
import type { Fendle } from '../fendleReads'
import { FENDLE_FILL_FAILED, fendleFillOutcomeLine, fendleFillRowState } from './fendleFill'

/** Has the notes found that belong on a fendle. `onFound` gets the change set to look over. */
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
      // The fendle may be so new that the server hasn't heard of it.
      await client.send()
      const answer = await api.fillFendle(fendle.id, await asTyped(client, fendle))
      setOutcome(fendleFillOutcomeLine(answer))
      if (answer.changeSetId !== null) found(answer.changeSetId)
    } catch (error) {
      if (isAiConsentRequired(error)) tellAiOff()
      else setOutcome(failureWording(error, FAILED))
    }
    setWorking(false)
  }

  /** Nobody who has gone on to something else is called back by a sheet. */
  function found(changeSetId: string): void {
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

/** What the person has typed counts, though its field is saved only when they leave it. */
async function asTyped({ db }: LibraryClient, { id, ...drawn }: Fendle) {
  const edits = await readUnfinishedEdits(db)
  const stored = (await readOnce(db, fendleTreeRead())).find((fendle) => fendle.id === id)
  const typed = (kind: UnfinishedEdit['kind']) =>
    edits.find((edit) => edit.kind === kind && edit.id === id)?.text
  const { name, description } = stored ?? drawn
  return {
    name: typed('fendle name')?.trim() || name,
    description: typed('fendle description') ?? description,
  }
}

const FAILED = { offline: 'This needs a connection', otherwise: FENDLE_FILL_FAILED }
const tellAiOff = () => showAiOffMessage(aiOff.needs('Finding notes'))
