import { foldName } from '@fendles/core/ids/textFolding'
import { readAmount } from '@fendles/core/recipes/amounts/readAmount'
import { countKitchenVerbs, isCooking, isSoldAsFood, MAX_LENGTH_PER_VERB } from './kitchenWords'
import { GERMAN_PARTS, STEP, TIME_UNIT } from './recipeWords'
import { PAGE_HEADING, type TextLine } from './textLines'

export type Section = 'ingredients' | 'steps' | 'equipment' | 'notes'

/** Headings in English, German, French, Spanish and Italian, and the most common ones in other languages. */
const HEADINGS: Record<Section, readonly string[]> = {
  ingredients: [
    '(?:the |recipe |more |other |additional )?ingredients?(?: list)?(?: (?:for|in|serves|makes) .*| and (?:preparation|measures))?',
    '(?:what |things )?you (?:will|ll)? ?need|(?:what|all) you need',
    `(?:die |weitere |andere )?zutaten(?:liste)?(?: (?:für .*|${GERMAN_PARTS}))?|(?:das|was) (?:du brauchst|brauchst du|ihr braucht|braucht ihr)`,
    '(?:les |liste des |(?:les )?autres )?ingrédients(?: (?:pour|de) .*)?',
    '(?:los |lista de |(?:los )?otros |más )?ingredientes(?: (?:para|de) .*)?',
    '(?:gli |(?:gli )?altri )?ingredienti(?: (?:per|di) .*)?',
    '(?:ingrediënten(?:lijst)?|ingrediens(?:er|liste)|składniki|hozzávalók|ingredienc(?:e|ie)|suroviny|sastojci|sestavine|ainekset|malzemeler|υλικά|ингредиенты|ингредиенти|інгредієнти|nguyên liệu|bahan(?: bahan)?)(?: .{1,30})?',
    '材料|食材|配料|재료|المقادير|المكونات|מצרכים|מרכיבים|مواد لازم|सामग्री|ส่วนผสม|วัตถุดิบ',
  ],
  steps: [
    '(?:the |recipe )?(?:(?:(?:cooking|baking|preparation|step by step) )?(?:steps?|methods?|directions?|instructions?)|preparations?|procedure|(?:here s )?how (?:to|i|we|you) (?:make|cook|prepare)(?: (?:it|this|them))?|here s how|how to|what (?:to|you) do|here is where you start|step by step|let s (?:make it|cook))',
    `(?:die )?(?:zubereitung|anleitung|arbeitsschritte|(?:zubereitungs)?schritte)(?: (?:${GERMAN_PARTS}))?|(?:und )?so (?:geht|wird) ?e?s(?: gemacht)?|schritt für schritt(?: anleitung)?`,
    '(?:la )?(?:préparation|réalisation)(?: de la recette)?|(?:les )?étapes(?: de (?:la )?(?:préparation|recette))?',
    '(?:la )?(?:elaboración|preparación)(?: de .*)?|(?:modo|forma) de (?:preparación|elaboración|preparar\\w*|hacer\\w*)|instrucciones|procedimiento|(?:los )?pasos|paso a paso',
    '(?:la )?preparazione|procedimento|esecuzione|istruzioni|(?:i )?passaggi',
    '(?:bereiding(?:swijze)?|werkwijze|instructies|fremgangsmåde|fr[ae]mgangsmåte|sådan gør du|slik gjør du|gör så här|så gör du|instruktioner|tillagning|tilberedning|(?:sposób )?przygotowani[ea]|wykonanie|elkészítése?|postup|příprava|priprema|priprava|mod de preparare|(?:modo de )?preparo|valmistus(?:ohje)?|yapılışı|hazırlanışı|εκτέλεση|(?:способ )?приготовлени[ея]|приготвяне|(?:спосіб )?приготування|cách làm|cara membuat)(?: \\D{1,30})?',
    '做法|步骤|作り方|만드는 법|조리 방법|الطريقة|الخطوات|طريقة (?:التحضير|العمل)|אופן הה?כנה|طرز تهیه|(?:बनाने की )?विधि|วิธีทำ',
  ],
  equipment: [
    '(?:special(?:i[sz]ed)? )?(?:equipment|hardware|tools|utensils)(?: (?:needed|required|used|you (?:will |ll )?need))?|you (?:will|ll) also need',
    'küchengeräte|utensilien|zubehör|(?:extra )?benodigdheden|ustensiles|matériel|utensilios|utensili|attrezzatura',
  ],
  notes: [
    '(?:(?:recipe|(?:cook|chef|baker) s) )?(?:notes?|tips?)(?: (?:&|and) (?:notes?|tips?|tricks))?',
    'tipps?|hinweise?|notizen|anmerkung(?:en)?|astuces?|conseils?|remarques?|consejos?|notas?|trucos?|consigl[io]',
  ],
}
const SECTIONS = Object.entries(HEADINGS).map(
  ([section, names]) => [section as Section, new RegExp(`^(?:${names.join('|')})$`, 'u')] as const,
)

const HAS_INGREDIENTS = new RegExp(HEADINGS.ingredients.join('|'), 'u')

/** Amounts at the start of lines or with a unit. They reveal recipes without headings, which are common in notes. */
const AMOUNTS =
  /^[^\S\n]*[^\p{L}\d\n]{0,9}[\d½¼¾]|[\d½¼¾⅓⅔][ -]?(?:[ct]|cups?|cans?|k?gr?|lb|[cdm]?l|oz|pkg|stick|tb?sp|[et]l)(?![\p{L}\d])|\sk?gr?\.? ?\d/gimu
const MIN_AMOUNTS = 2
const MIN_VERBS = 2
const MIN_FOODS = 2

/** A quick check, because reading a text's lines takes far longer and hardly any text contains a recipe. */
export const looksLikeRecipe = (text: string) =>
  HAS_INGREDIENTS.test(foldName(text)) ||
  (isCooking(text) &&
    ((text.match(AMOUNTS)?.length ?? 0) >= MIN_AMOUNTS ||
      countKitchenVerbs(text) >= Math.max(MIN_VERBS, text.length / MAX_LENGTH_PER_VERB))) ||
  // "Put the sponges in a bowl and pour the custard over" only suggests a recipe below a list of foods.
  (countKitchenVerbs(text) >= MIN_VERBS && listsFoods(text))

const listsFoods = (text: string) =>
  text
    .split('\n')
    .values()
    .filter(
      (line) => line.length <= MAX_HEADING_LENGTH && isSoldAsFood(readAmount(line)?.rest ?? ''),
    )
    .take(MIN_FOODS)
    .toArray().length === MIN_FOODS

/** Headings above the steps, often followed by the name of the dish. */
const HOW_TO =
  /^(?:how to (?:make|cook|prepare|bake)|comment (?:faire|préparer|cuisiner|réaliser)|cómo (?:hacer|preparar|cocinar)|come (?:fare|preparare|cucinare)|so (?:macht|machst) (?:man|du)|recept: .+ maken$)(?!\p{L})/iu
/** "Step 1". Some pages have no other heading above their steps. */
const STEP_NUMBER = new RegExp(String.raw`^(?:${STEP})\s*(?:\d{1,2}|one|two|three):?$`, 'iu')
/** "Ann’s best tips", "Other notes:". Only for headings and labels, because "asparagus tips" can be an ingredient. */
const TIPS = /^(?:[\p{L}’]+ ){1,3}(?:notes|tips)$/iu
/** Foods below this heading are ingredients if they have amounts, otherwise only suggestions. */
export const SERVE_WITH = /^serve with:?$/i

/** Headings of other sections on a recipe's page, such as storage tips or comments. */
const ASIDE = new RegExp(
  `^(?:\\d+ )?(?:${[
    'details|storage|storing|how (?:and how long )?to (?:store|serve|freeze|reheat)|leftovers?|(?:recipe |pro |expert |chef s |cook s )?(?:notes?|tips?)|nutrition\\w*|(?:each|per) serving|macros|more|similar|related|recommended|popular|you (?:may|might)|faqs?|frequently|questions|comments?|responses?|thoughts|reader|discussion|reviews?|substitut\\w+|varia(?:nt|tion)s?|make ahead|what to serve|serve with|serving suggestions?|why|did you|share|tags|about|featured|shop|products?|suggested|source|let s wrap|final|conclusion|join|leave a|rate',
    'tipps?|aufbewahrung|haltbarkeit|nährwerte?|(?:das )?könnte|ähnliche|weitere|mehr|kommentare?|bewertung(?:en)?|schreibe?|über',
    'astuces?|conseils?|conservation|valeurs? nutri\\w+|vous aimerez|recettes? similaires?|autres|plus de|commentaires?|avis|laisse[rz]',
    'consejos?|conservación|información nutricional|valor(?:es)? nutri\\w+|también|te puede|recetas? (?:relacionadas?|similares)|otras|más|comentarios?|deja',
    'consigl[io]|conservazione|valori nutri\\w+|potrebbe\\w*|ricette (?:correlate|simili)|altre|comment[io]|lascia',
  ].join('|')})(?![\\p{L}\\p{N}])`,
  'u',
)

export const MAX_HEADING_LENGTH = 60
/** "Preparation: 20 min" isn't a heading above steps. */
const HAS_TIME = new RegExp(String.raw`:\s*\d+\s*${TIME_UNIT}`, 'iu')

const withoutEmoji = (text: string) => text.replace(/^[^\p{L}\p{N}]+/u, '')

/** Which section of a recipe begins with this line, if any. */
export function sectionOf({ text: written, heading }: TextLine): Section | null {
  const text = withoutEmoji(written)
  const [head = ''] = text.split(':', 1)
  // Pasted headings can end with buttons for more servings: "Ingredients 1x 2x 3x".
  const words = head.replace(/\([^()]*\)| [\d/½]+x\b|[^\p{L}\p{M}\p{N}\p{P} ]+/gu, '')
  if (words.length > MAX_HEADING_LENGTH || HAS_TIME.test(text)) return null
  const isWhole = text.length <= MAX_HEADING_LENGTH
  const isHeading = heading !== null || !/[.!?]$/.test(text)
  if (isWhole && isHeading && HOW_TO.test(text)) return 'steps'
  if ((heading !== null || text.endsWith(':')) && TIPS.test(head)) return 'notes'
  if (STEP_NUMBER.test(text)) return 'steps'
  // "Zubereitung / Method"
  const translations = words.split(/\s\/\s/).map(foldName)
  const section = SECTIONS.find(
    ([, pattern]) =>
      pattern.test(foldName(words)) || translations.every((name) => pattern.test(name)),
  )
  return section?.[0] ?? null
}

/** "Posted in: Soups | 3 Comments", "Ann says:" */
const BELOW_POST = new RegExp(
  [
    String.raw`^(?:(?:posted|filed|tagged) (?:by|in|on|under|at)\b|categor\w+:|tag(?:s|ged):)`,
    String.raw`^(?:\d+|one|no|(?:leave|add|write|post|submit) (?:an?|your)) (?:comments?|reply|reviews?|responses?|thoughts? on)\b`,
    String.raw`^(?:(?:user |reader |article )?(?:comments?|reviews?)|reader interactions|kommentare|commentaires|comentarios|commenti)\W*\d*\W*$|\| \d+ comments?`,
    String.raw`\s(?:says|said|wrote)\s?(?::|\.{3}|…)$|\d{4},? at \d{1,2}:\d`,
  ].join('|'),
  'i',
)

/**
 * Whether a line belongs to the tags or comments below a post. Sentences such as "Leave a comment if you try it!" don't
 * count, because they can come before a recipe.
 */
export const isBelowPost = ({ text }: TextLine) =>
  text.length <= MAX_HEADING_LENGTH && BELOW_POST.test(text) && !/\p{L}[.!]$/u.test(text)

/** Headings that end a recipe even if they aren't formatted as headings. */
const OTHER_RECIPES =
  /^(?:(?:related|more|similar|recommended|popular) (?:\w+ ){0,3}(?:recipes|posts|articles)|you(?: may| might|['’]ll) also (?:like|enjoy|love))\b.{0,20}$/i

/** True for headings such as "Storage" and "Variations". */
export const isAside = ({ text }: TextLine) => ASIDE.test(foldName(withoutEmoji(text)))

/** Whether the recipe has ended before this line. */
export const endsRecipe = (line: TextLine) =>
  ((line.heading ?? 0) >= PAGE_HEADING && isAside(line)) ||
  OTHER_RECIPES.test(line.text) ||
  /^(?:nutrition\w*(?: (?:facts|info)|:|$)|(?:each|per) serving\b|recipe tags\b|did you (?:make|try) th|nährwert|(?:valeurs?|información|valor[ei]s?) nutri)/i.test(
    line.text,
  ) ||
  isBelowPost(line)
