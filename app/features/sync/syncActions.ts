import type { LibraryClient } from '@fendles/client/library/libraryClient'
import {
  forgetRecipeChanges,
  type RecipeToReview,
} from '@fendles/client/recipes/review/recipesToReview'
import { dismissRefusals } from '@fendles/client/upload/dismissRefusals'
import {
  REFUSED_NOTES_SQL,
  type RefusedNote,
  removeRefusedNote,
  sendRefusedNote,
} from '@fendles/client/upload/refusedNotes'
import { decision } from '@fendles/core/wording/decision'
import { failure } from '@fendles/core/wording/failure'
import { showMessage } from '../../base/frame/appMessage'
import { askDecision } from '../../base/frame/askDecision'
import { copyText } from '../../base/frame/copyText'
import { succeedsOrShowsError } from '../../base/frame/succeedsOrShowsError'
import { refreshClient } from '../../base/library/refreshClient'
import { fileRefusedNote } from '../../parts/sharing/fileRefusedNote'
import { fullText } from './refusedNoteText'

export function syncActions(client: LibraryClient) {
  return {
    /** Being offline needs no message, because the sync status already says so. */
    async refresh(): Promise<void> {
      const refreshing = refreshClient(client)
      if (!(await succeedsOrShowsError(refreshing, failure({ verb: 'sync' })))) return
      const { kind } = await refreshing
      if (kind === 'not_answering') showMessage({ kind: 'failure', text: NOT_ANSWERING })
    },

    async sendAgain({ id }: RefusedNote): Promise<void> {
      await succeedsOrShowsError(
        sendNote(client, id),
        failure({ verb: 'send', object: 'that note' }),
      )
    },

    async copyText(note: RefusedNote): Promise<void> {
      await copyText(fullText(note), { did: 'Copied', object: 'the words' })
    },

    /**
     * Puts a note on a fendle after all. The server had refused, because more people see the fendle
     * than the person knew.
     */
    async addAnyway(opId: string): Promise<void> {
      await succeedsOrShowsError(fileRefusedNote(client, opId))
    },

    remove({ id }: RefusedNote): void {
      askDecision(ASK_REMOVE, () => {
        const failed = failure({ verb: 'remove', object: 'that note' })
        void succeedsOrShowsError(client.write(removeRefusedNote, id), failed)
      })
    },

    /** Only for deleted recipes, whose changes can't be reviewed any more. */
    async dismissRecipe({ recipeId }: RecipeToReview): Promise<void> {
      const failed = failure({ verb: 'clear', object: 'these changes' })
      await succeedsOrShowsError(client.write(forgetRecipeChanges, recipeId), failed)
    },

    async dismiss(opIds: string[]): Promise<void> {
      const failed = failure({ verb: 'clear', object: 'the list' })
      await succeedsOrShowsError(client.write(dismissRefusals, opIds), failed)
    },
  }
}

export type SyncActions = ReturnType<typeof syncActions>

const ASK_REMOVE = decision({
  question: 'Remove this note',
  body: 'It’s only on this phone, so it can’t be restored.',
  confirm: 'Remove',
  destructive: true,
})

const NOT_ANSWERING = 'The server isn’t answering. Your changes are saved on this phone.'

async function sendNote(client: LibraryClient, id: RefusedNote['id']): Promise<void> {
  await client.write(sendRefusedNote, id)
  await client.send()
  const unsent = await client.db.getAll<RefusedNote>(REFUSED_NOTES_SQL)
  if (unsent.some((note) => note.id === id)) throw new Error('The note could not be sent.')
}
