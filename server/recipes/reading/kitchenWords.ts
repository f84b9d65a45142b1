import type { FoundRecipe } from './foundRecipe'

/** What one does in a kitchen. Lists of other things are followed by sentences too. */
const KITCHEN = [
  'add|arrange|bake|beat|blanch|blend|blitz|boil|bring|brown(?= the)|brush|caramelize|chill|chop',
  'combine|cook|cool|cover|crack|crumble|crush|cut|decorate|dice|dip|dissolve|divide|drain',
  'drizzle|dust|fold|freeze|fry|garnish|grate|grease|grill|halve|heat|knead|ladle|marinate|mash',
  'melt|microwave|mince|mix|peel|place|poach|pour|preheat|prepare|press|pulse|pur[eé]e|put|reduce',
  'refrigerate|remove|rinse|roast|roll|rub|saut[eé]|scatter|scoop|sear|season|serve|shake|sift',
  'shred|simmer|slice|soak|spoon|spread|sprinkle|squeeze|steam|stir|strain|stuff|toast|top(?= with)|toss|transfer',
  'trim|whip|whisk|wrap',
]
/** The same in German, French, Spanish and Italian, where one word has many endings. */
const KITCHEN_STEMS = [
  String.raw`\p{L}{0,8}(?:gieß|mischen|schneide|streuen|vermeng)`,
  'ajout(?:er|ez)|coup(?:er|ez)|incorpor(?:er|ez)|mélang|vers(?:er|ez)',
  'agreg|añad|cort(?:ar|amos)|mezcl|vert(?:er|emos)',
  'aggiung|mescol|tagli(?:are|ate)|vers(?:are|ate)',
]
/** And what only cooks do. */
const COOKING_STEMS = [
  String.raw`\p{L}{0,8}(?:back(?:en|t\b)|braten|dünst|hacken|heizen|hitzen|knete|koch|köchel|pürier|röst|rühr|schäl|schmecken|schmelz|servier|würfel|würz)`,
  'bouill(?!on)|cui(?:re|sez)|épluch|émin[cç]|enfourn|fouett|mijot|pétri|poivr[eé][rz]|(?:pré|ré)?chauffe[rz]|râp|serv(?:ir|ez)',
  'amas(?:ar|amos)|bat(?:ir|imos)|calent|coc(?:er|emos|in)|escurr|(?:so)?fre(?:ír|ímos)|herv(?:ir|imos)|hornea|pel(?:ar|amos)|pic(?:ar|amos)|precal|sazon|serv(?:ir|imos)|tritur|troce',
  '(?:ri|pre)?scalda|condi(?:re|te)|cuoc|frigg|frull|impast|inforn|sbatt|serv(?:ire|ite)|soffrigg|trit(?:are|ate)',
]
const COOKING = new RegExp(String.raw`(?<!\p{L})(?:${COOKING_STEMS.join('|')})`, 'iu')
const ALL = new RegExp(
  String.raw`(?<!\p{L})(?:(?:${KITCHEN.join('|')})(?!\p{L})|(?:${[...KITCHEN_STEMS, ...COOKING_STEMS].join('|')})\p{L}*)`,
  'giu',
)

/** How many different things a text does in a kitchen. */
export function kitchenWords(text: string): number {
  return new Set(text.toLowerCase().match(ALL)).size
}

/** Words that begin steps. Elsewhere in a text they don't suggest cooking. */
const FIRST_WORDS =
  /^(?:brown(?= (?:it|the|them)\b)|flip|keep|layer|leave|let|make|return|top(?= with\b)|turn|wait|wash)\b/i

/** "Fry it in oil", whether or not anybody has ended it with a full stop. */
export const beginsWithToDo = (text: string) =>
  FIRST_WORDS.test(text) || kitchenWords(text.split(/[\s,]/, 1)[0] ?? '') > 0

/** Cooks tell stories, too. */
export const TALK = /\b(?:I|[Ww]e|[Mm]y|[Oo]ur)\b/

/** Gardeners and builders mix, cut and cover as well. */
export const isCooking = (text: string) =>
  /\b(?:bak|beat|blend|boil|chill|chop|cook|cups?\b|dic(?:e|ing)|drizzl|freez|fry|garnish|grat(?:e|ing)|grill|knead|marinat|mash|melt|minc|oven|preheat|refrigerat|roast|saut|season|serv(?:e|ing)|simmer|slic|sprinkl|steam|stir|tbsp|toast|toss|tsp|whisk)/i.test(
    text,
  ) || COOKING.test(text)

/** What is made at home as well, of flour, honey or oil. */
const NO_DISH =
  /(?<!\p{L})(?:slime|play[ -]?(?:dough|doh)|soap|shampoo|balm|scrub|lotion|(?:face|hair) mask|bath bombs?|candles?|cleaner|paint|fertili[sz]er)$|^how to (?:clean|dye|get rid|kill|remove|unclog|wash)(?!\p{L})/iu
const NO_FOOD =
  /(?<!\p{L})(?:(?<!edible )glue|borax|shaving \p{L}+|soap|shampoo|detergent|beeswax|compost|potting \p{L}+|paint)(?!\p{L})/iu

/** Gardeners and children have ingredients and a method too. */
export const isEaten = ({ title, ingredients }: Pick<FoundRecipe, 'title' | 'ingredients'>) =>
  !NO_DISH.test(title ?? '') && !ingredients.some(({ text }) => NO_FOOD.test(text))

/** "Preheat the oven to 180 °C" is a step, even where it only heads others. */
export const saysMeasure = (text: string) => /\d\s*(?:°|min)/i.test(text)
