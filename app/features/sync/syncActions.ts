import type { LibraryClient } from '@fendles/client/library/libraryClient'
import { dismissNotTaken } from '@fendles/client/upload/dismissNotTaken'
import {
  removeUnsentNote,
  sendUnsentNote,
  UNSENT_NOTES_SQL,
  type UnsentNote,
} from '@fendles/client/upload/unsentNotes'
import { decision } from '@fendles/core/wording/decision'
import { failure } from '@fendles/core/wording/failure'
import { setStringAsync } from 'expo-clipboard'
import { appLog } from '../../base/frame/appLog'
import { showMessage } from '../../base/frame/appMessage'
import { askDecision } from '../../base/frame/askDecision'
import { refreshClient } from '../../base/library/refreshClient'
import { wholeText } from './unsentNoteText'

/** What a person can do about changes that didn't reach the server. */
export function syncActions(client: LibraryClient) {
  return {
    /** Sends what waits and asks for news. Where that fails, the sync status says why. */
    async refresh(): Promise<void> {
      await orTell('sync', async () => {
        const { kind } = await refreshClient(client)
        if (kind !== 'not_answering') return
        showFailure('The server isn’t answering. Your changes are saved on this phone.')
      })
    },

    async sendAgain({ id }: UnsentNote): Promise<void> {
      await orTell('send that note', async () => {
        await client.write(sendUnsentNote, id)
        await client.send()
        const unsent = await client.db.getAll<UnsentNote>(UNSENT_NOTES_SQL)
        if (unsent.some((note) => note.id === id)) showFailure(failure({ verb: 'send that note' }))
      })
    },

    async copyText(note: UnsentNote): Promise<void> {
      await orTell('copy the words', async () => {
        await setStringAsync(wholeText(note))
        showMessage({ kind: 'receipt', text: 'Copied' })
      })
    },

    remove({ id }: UnsentNote): void {
      askDecision(ASK_REMOVE, () => {
        void orTell('remove that note', () => client.write(removeUnsentNote, id))
      })
    },

    async dismiss(opIds: string[]): Promise<void> {
      await orTell('clear the list', () => client.write(dismissNotTaken, opIds))
    },
  }
}

export type SyncActions = ReturnType<typeof syncActions>

const ASK_REMOVE = decision({
  question: 'Remove this note',
  body: 'It is only on this phone. Its words can’t be brought back.',
  confirm: 'Remove',
  destructive: true,
})

async function orTell(verb: string, work: () => Promise<unknown>): Promise<void> {
  try {
    await work()
  } catch (error) {
    appLog.error('sync.action', { verb, cause: String(error) })
    showFailure(failure({ verb }))
  }
}

function showFailure(text: string): void {
  showMessage({ kind: 'failure', text })
}
