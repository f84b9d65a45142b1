import { recipeFacts } from '@fendles/app/parts/recipes/recipeFacts'
import { RECIPE_WORDING } from '@fendles/app/parts/recipes/recipeWording'
import type { RecipeSummary } from '@fendles/app/parts/recipes/useRecipeSummaries'
import { safeLink } from '@fendles/app/parts/things/thingLink'
import { urlHost } from '@fendles/core/links/webAddress'
import type { IngredientArtId } from '@fendles/core/recipes/artwork/paintings'
import { recipeVideoNotice } from '@fendles/core/recipes/records/recipeVideoNotice'
import { recipeMadeCount } from '@fendles/core/things/recipeMadeCount'
import { thingPictureUrl } from '@fendles/core/things/thingPicture'
import type { NoteSource } from '@fendles/core/wire/noteSource'
import { factLine } from '@fendles/core/wording/factLine'
import { pictureOfSource } from '../source/pictureOfSource'
import type { ThingView } from '../things/thingView'

/** A recipe as the card of its note shows it. */
export type RecipeRow = {
  view: ThingView
  state: 'ready' | 'reading' | 'unread'
  /** Null while nobody knows what it is called. */
  name: string | null
  isMade: boolean
  /** Facts of a recipe that is there, or what keeps the others. */
  line: string | null
  /** Its reading waits until AI processing is on. */
  waitsForAi: boolean
  /** Where one finds a recipe that isn't in the post. */
  creator: { label: string; url: string } | null
  canTryAgain: boolean
  picture: string | null
  /** Null until they are known. */
  paintings: readonly IngredientArtId[] | null
  /** What a screen reader says for the row. */
  spoken: string
}

type Context = {
  /** Where the note came from. */
  source: NoteSource | null
  /** Of a saved recipe, once it is read. */
  summary: RecipeSummary | undefined
  isAiOff: boolean
  /** What a recipe without a name is called. */
  noteTitle: string | null
  /** The person asked for it again, and the server hasn't answered yet. */
  isAskedAgain: boolean
}

export function recipeRow(view: ThingView, context: Context): RecipeRow {
  const { saved } = view.thing
  const said = view.title.trim() || view.thing.named?.match?.title?.trim()
  const name = said || context.noteTitle?.trim() || null
  const notReady = { isMade: false, creator: null, canTryAgain: false }
  const picture = pictureOfSource(context.source)
  if (saved?.attributes.kind === 'recipe') {
    const isMade = recipeMadeCount(saved) > 0
    const { summary } = context
    const { energy } = summary ?? {}
    const facts = factLine([
      recipeFacts({
        ...saved.attributes,
        ...(summary?.servings && { servings: summary.servings }),
      }),
      energy && `${energy} kcal`,
      otherSite(saved.attributes.sourceUrl, context.source),
    ])
    return {
      ...notReady,
      view,
      state: 'ready',
      name,
      isMade,
      line: facts,
      waitsForAi: false,
      picture: thingPictureUrl(saved.attributes) ?? picture,
      paintings: summary?.paintings ?? null,
      spoken: [name, isMade && RECIPE_WORDING.madeWord, facts].filter(Boolean).join(', '),
    }
  }
  const isOnItsWay = view.state === 'looking' || context.isAskedAgain
  const state = isOnItsWay ? 'reading' : 'unread'
  const paintings = isOnItsWay ? null : []
  const row = { ...notReady, view, state, name, picture, paintings } as const
  if (context.isAiOff) {
    const line = RECIPE_WORDING.aiOff
    return { ...row, line, waitsForAi: true, spoken: spokenOf(name, line) }
  }
  if (isOnItsWay) {
    const spoken = spokenOf(name, RECIPE_WORDING.stillBeingRead)
    return { ...row, line: null, waitsForAi: false, spoken }
  }
  const { line, ...offers } = whyUnread(view, context.source)
  return { ...row, ...offers, line, waitsForAi: false, spoken: spokenOf(name, line) }
}

/** Without AI processing, nothing is being read. */
export function isReading({ state, waitsForAi }: RecipeRow): boolean {
  return state === 'reading' && !waitsForAi
}

function spokenOf(name: string | null, state: string): string {
  return name ? `${name}, ${state}` : state
}

/** The site that a recipe is from, unless the note is from there too. */
function otherSite(sourceUrl: string | undefined, source: NoteSource | null): string | null {
  const site = urlHost(sourceUrl)
  return site === urlHost(source?.url) ? null : site
}

function whyUnread({ thing: { named } }: ThingView, source: NoteSource | null) {
  const { videoReason, notInSave, creator, creatorUrl } = named?.match ?? {}
  // A photo is read with the note's pictures, not by itself.
  const isFromPhoto = named?.at?.photo !== undefined
  if (videoReason) {
    const { sentence, buttons } = recipeVideoNotice(videoReason, source?.platform ?? null)
    const canTryAgain = buttons.includes('retry') && !isFromPhoto
    return { line: sentence, creator: null, canTryAgain }
  }
  if (!notInSave) {
    return { line: RECIPE_WORDING.couldntRead, creator: null, canTryAgain: !isFromPhoto }
  }
  const isPost = source !== null && source.platform !== 'web'
  const url = safeLink(creatorUrl)
  return {
    line: `This ${isPost ? 'post' : 'page'} has no recipe written in it`,
    creator: url && creator?.trim() ? { label: `Open ${creator.trim()}`, url } : null,
    canTryAgain: false,
  }
}
