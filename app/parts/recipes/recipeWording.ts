import { ACTION } from '@fendles/core/wording/action'
import { aiOff } from '@fendles/core/wording/aiOff'
import { failure } from '@fendles/core/wording/failure'

export const RECIPE_WORDING = {
  ingredients: 'Ingredients',
  equipment: 'Equipment',
  steps: 'Steps',
  notes: 'Notes',
  openNote: 'Open note',

  about: 'About',
  units: { metric: 'Metric', us: 'US' },
  unitsChanged: (units: 'metric' | 'us') =>
    `${units === 'us' ? 'US' : 'Metric'} units in all recipes and on the shopping list`,

  ask: 'Ask about this recipe',
  cook: 'Cook',
  made: '✓ Made',
  tick: '✓',
  madeWord: 'Made',
  madeIt: 'Made it',
  notMade: 'Not made',

  stillBeingRead: 'Still being read',
  couldntRead: failure({ verb: 'read', object: 'the steps' }),
  couldntReadIngredients: failure({ verb: 'read', object: 'the ingredients' }),
  aiOff: aiOff.line,
  tryAgain: ACTION.tryAgain,
  openSettings: ACTION.openSettings,
  typeItIn: 'Type it in',
  reading: (source: RecipeSourceWord) => `Reading the ${source}`,
  unread: (source: RecipeSourceWord) => failure({ verb: 'read', object: `the ${source}` }),
  rereading: 'Reading again',
  rereadFailed: failure({ verb: 'read it again', detail: 'this recipe is still here' }),

  recoveryBand: 'Some changes need review',
  changedElsewhere: 'The recipe was changed elsewhere before your changes could be saved.',
  review: 'Review',
  mayLackParts: 'Parts may be missing',
  openPage: 'Open page',
  missingVersion: 'This version isn’t on this device yet',
  openFailed: failure({ verb: 'open this recipe' }),
  saveFailed: failure({ verb: 'save that', detail: 'nothing changed' }),
  shareFailed: failure({ verb: 'share this recipe' }),
  noSteps: 'This recipe has no steps yet',
  noIngredients: 'This recipe has no ingredients yet',
  needsConnection: 'Connect to the internet first',

  versions: 'Versions',
  chooseVersion: 'Use this',
  versionGone: 'That version is gone',
  versionNeedsReview: 'Your changes need review first',

  menu: {
    share: 'Share',
    addToFendle: 'Add to fendle',
    edit: 'Edit',
    readAgain: 'Read again',
    units: 'Units',
    openOriginal: 'Open original',
    delete: 'Delete',
  },
  spoken: { fewerServings: 'Fewer servings', moreServings: 'More servings' },
}

type RecipeSourceWord = 'reel' | 'video' | 'post' | 'page' | 'file' | 'recipe'

const sourceWords: Partial<Record<string, RecipeSourceWord>> = {
  video: 'video',
  image_post: 'post',
  carousel: 'post',
  thread: 'post',
  article: 'page',
  website: 'page',
  profile: 'page',
  file: 'file',
  audio: 'file',
}

export function recipeSourceWord(source: {
  kind: string | null
  platform: string | null
}): RecipeSourceWord {
  const word = sourceWords[source.kind ?? ''] ?? 'recipe'
  const hasReels = ['instagram', 'tiktok'].includes(source.platform?.trim().toLowerCase() ?? '')
  return word === 'video' && hasReels ? 'reel' : word
}
