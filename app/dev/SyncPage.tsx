import {
  type MigrationReport,
  NOTHING_LEFT_BEHIND,
} from '@fendles/client/library/older/migrationReport'
import type { LibraryStatus } from '@fendles/client/library/statusStore'
import type { KeptText } from '@fendles/client/note-text/keptText'
import type { NoteToReview } from '@fendles/client/reads/notes/notesToReview'
import type { NotTakenChange } from '@fendles/client/reads/notTakenChanges'
import type { RecipeToReview } from '@fendles/client/recipes/review/recipesToReview'
import type { RefusedNote } from '@fendles/client/upload/refusedNotes'
import { idFrom } from '@fendles/core/ids/recordId'
import { useLocalSearchParams } from 'expo-router'
import { showMessage } from '../base/frame/appMessage'
import { ScreenFrame } from '../base/frame/ScreenFrame'
import { leftBehindRows } from '../base/library/older/leftBehind'
import { inStep, offline, waiting } from '../base/library/sampleStatus'
import { SyncScreenView } from '../features/sync/SyncScreenView'
import { syncScreenState } from '../features/sync/syncScreenState'

type Sample = {
  library?: Partial<LibraryStatus>
  refused?: NotTakenChange[]
  refusedNotes?: RefusedNote[]
  notesToReview?: NoteToReview[]
  recipes?: RecipeToReview[]
  kept?: KeptText[]
  older?: Partial<MigrationReport>
}

const NOW = Date.parse('2026-05-04T10:00:00Z')
const minutesAgo = (minutes: number) => NOW - minutes * 60_000

const trouble = (kind: NonNullable<LibraryStatus['trouble']>['kind']): Sample => ({
  library: { connection: 'offline', trouble: { kind, detail: '' }, ...waiting(2) },
})

const firstDownload = { firstLoadComplete: false, lastSyncedAt: null }

const LONG_REASON =
  'A note can have up to 4000000 characters. This one has more, because a whole book was pasted into it; shorten it, or cut it into several notes, and then try again.'

function refusedChange(opId: string, sample: Partial<NotTakenChange>): NotTakenChange {
  return {
    opId,
    entity: 'item',
    reason: 'server_refused',
    code: 'not_allowed',
    message: 'You may only read this note.',
    refusedAt: new Date(minutesAgo(30)).toISOString(),
    sentName: null,
    field: null,
    isHere: 1,
    name: null,
    title: 'Plum tart',
    content: '',
    fendleNames: null,
    ...sample,
  }
}

const refused = [
  refusedChange('still wrong', { refusedAt: new Date(minutesAgo(1)).toISOString() }),
  refusedChange('renamed', {
    entity: 'category',
    sentName: 'Recipes from grandmother',
    name: 'Recipes',
    message: 'There is a fendle with that name.',
  }),
  refusedChange('long', {
    title: 'Everything that I want to remember about the summer in which we rebuilt the boat house',
    message: LONG_REASON,
  }),
  refusedChange('gone', {
    entity: 'entity',
    sentName: 'Call Ada',
    isHere: 0,
    title: null,
    message: null,
  }),
  refusedChange('filing', { entity: 'item_category', message: 'That fendle was deleted.' }),
]

const refusedNotes: RefusedNote[] = [
  {
    id: idFrom('soup'),
    title: 'Soup for Sunday',
    content: 'Leeks, potatoes and the rest of the cream. Ask Ben whether he eats fish again.',
    reason: 'The server could not save this change.',
    refusedAt: '',
  },
  {
    id: idFrom('book'),
    title: null,
    content:
      'Call me Ishmael. Some years ago, never mind how long precisely\n\nHaving little money',
    reason: LONG_REASON,
    refusedAt: '',
  },
  {
    id: idFrom('bare'),
    title: null,
    content: 'https://example.test/a/very/long/address/that-has-no-blank-anywhere/and-goes-on',
    reason: null,
    refusedAt: '',
  },
]

const keptTexts: KeptText[] = [
  {
    name: 'kept',
    noteId: 'trip',
    reason: 'access_revoked',
    title: 'Summer in Norway',
    body: 'Ask Ben about the tent, and whether the ferry takes dogs.',
    createdAt: '',
  },
]

const NO_LINK = { sourceUrl: null, enrichment: null, recordedMs: null }
const notesToReview: NoteToReview[] = [
  {
    noteId: idFrom('cellar'),
    title: null,
    content: 'Cellar plan',
    ...NO_LINK,
    isTextRefused: 0,
    failedFiles: 1,
  },
  {
    noteId: idFrom('novel'),
    title: 'Novel',
    content: '',
    ...NO_LINK,
    isTextRefused: 1,
    failedFiles: 2,
  },
]

const recipes: RecipeToReview[] = [
  { recipeId: idFrom('tart'), name: 'Plum tart', refused: 2, hasDraft: 0 },
  { recipeId: idFrom('stew'), name: 'Lentil stew', refused: 0, hasDraft: 1 },
  { recipeId: idFrom('pie'), name: null, refused: 1, hasDraft: 0 },
]

export const syncSamples: Record<string, Sample> = {
  'In step': {},
  Waiting: { library: waiting(1204) },
  Offline: { library: { ...offline, ...waiting(3) } },
  'Silent server': { library: { serverSilentMinutes: 7, ...waiting(1) } },
  'Out of reach': trouble('unreachable'),
  'Server trouble': trouble('server'),
  'Sync off': trouble('sync_off'),
  'Signed out': trouble('refused'),
  'Full phone': trouble('store'),
  'First download': { library: { ...firstDownload, downloadProgress: 0.34 } },
  'First download, offline': {
    library: { ...firstDownload, ...offline, downloadProgress: 0.34 },
  },
  Refused: { refused, refusedNotes, notesToReview, recipes, kept: keptTexts },
  'Older library': { older: { filesLeftBehind: ['a', 'b'], rowsRefused: { items: 1 } } },
  'Unreadable older library': { older: { isUnreadable: true } },
  'Hundreds refused': {
    refused: Array.from({ length: 400 }, (_, index) =>
      refusedChange(`${index}`, { title: `Note ${index + 1}` }),
    ),
  },
}

const showReceipt = (text: string) => async () => showMessage({ kind: 'receipt', text })

const actions = {
  refresh: () => new Promise<void>((resolve) => setTimeout(resolve, 2000)),
  sendAgain: showReceipt('Try again'),
  copyText: showReceipt('Copied'),
  remove: showReceipt('Remove'),
  dismiss: showReceipt('Dismiss'),
  addAnyway: showReceipt('Add it anyway'),
  dismissRecipe: showReceipt('Dismiss'),
}

/** The sync screen in each of its states, most of which are hard to reach with a real library. */
export function SyncPage() {
  const { sample = 'In step' } = useLocalSearchParams<{ sample?: string }>()
  const {
    library,
    refused = [],
    refusedNotes = [],
    notesToReview = [],
    recipes = [],
    kept = [],
    older,
  } = syncSamples[sample] ?? {}
  const leftBehind = leftBehindRows({ ...NOTHING_LEFT_BEHIND, ...older })
  const state = syncScreenState({
    library: { ...inStep, ...library },
    refused,
    toReview: refusedNotes.length + notesToReview.length + recipes.length + kept.length,
    leftBehind: leftBehind.length,
    now: NOW,
  })
  return (
    <ScreenFrame title="Sync" eyebrow="SETTINGS ›" back="/dev/gallery?page=sync">
      <SyncScreenView
        state={state}
        refusedNotes={refusedNotes}
        notesToReview={notesToReview}
        recipes={recipes}
        leftBehind={leftBehind}
        keptTexts={kept}
        onKeep={showReceipt('Keep as my own note')}
        onDiscard={showReceipt('Discard')}
        isRefreshing={false}
        actions={actions}
      />
    </ScreenFrame>
  )
}
