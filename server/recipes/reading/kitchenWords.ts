import { usualAisle } from '@fendles/core/shopping/aisles'
import type { FoundRecipe } from './foundRecipe'
import { TIME_UNIT } from './recipeWords'

/** Verbs for work in a kitchen. */
const KITCHEN = [
  'add|arrange|bake|beat|blanch|blend|blitz|boil|bring|brown(?= the)|brush|caramelize|chill|chop',
  'combine|cook|cool|cover|crack|crumble|crush|cut|decorate|dice|dip|dissolve|divide|drain',
  'drizzle|dust|fold|freeze|fry|garnish|grate|grease|grill|halve|heat|knead|ladle|marinate|mash',
  'melt|microwave|mince|mix|peel|place|poach|pour|preheat|prepare|press|pulse|pur[eé]e|put|reduce',
  'refrigerate|remove|rinse|roast|roll|rub|saut[eé]|scatter|scoop|sear|season|serve|shake|sift',
  'shred|simmer|slice|soak|soften|spoon|spread|sprinkle|squeeze|steam|stir|strain|stuff|toast|top(?= with)|toss|transfer',
  'trim|whip|whisk|wrap',
]
/** Also matches German words typed without umlauts or "ß": "schaelen", "giessen". */
const alsoWithoutUmlauts = (pattern: string) =>
  pattern.replace(/[äöüß]/g, (letter) => `(?:${letter}|${ASCII[letter as keyof typeof ASCII]})`)
const ASCII = { ä: 'ae', ö: 'oe', ü: 'ue', ß: 'ss' }

/** Stems of verbs such as "mix" and "cut" in German, French, Spanish and Italian. */
const KITCHEN_STEMS = [
  alsoWithoutUmlauts(
    String.raw`\p{L}{0,8}(?:füg(?:en|t)|geben|gieß|heizen|hitzen|mischen|mixen|weichen|schneide|streuen|vermeng|servier)`,
  ),
  String.raw`(?:ajout|(?:pré|ré)?chauff|coup|incorpor|vers)e[rz]?(?!\p{L})|mélang|serv(?:ir|ez)`,
  String.raw`agreg|añad|(?:pre)?cal(?:ent|ien)|cort(?:ar|amos|a(?!\p{L}))|mezcl|serv(?:ir|imos)|vert(?:er|emos)`,
  'aggiung|mescol|(?:ri|pre)?scalda|serv(?:ire|ite)|tagli(?:are|ate(?!l))|vers(?:are|ate)',
]
/** Stems of verbs such as "bake" and "fry", mostly used for cooking. */
const COOKING_STEMS = [
  alsoWithoutUmlauts(
    String.raw`(?!ge)\p{L}{0,8}(?:back|brat|dünst|hack|knet|koch|köchel|pürier|(?<!sch)reib|röst|rühr|schäl|schmeck|schmelz|würz)(?:e[nt]?|n|s?t)(?!\p{L})|würfeln?(?!\p{L})`,
  ),
  String.raw`batt(?:re|ez)|beurre[rz]|bouill(?!on)|cui(?:re|sez)|(?:dor|grill)e[rz]?(?!\p{L})|épluch|émin[cç]|enfourn|fondre|fouett|frire|mijot|pétri|poivr[eé][rz]|râp|revenir|rissol|rôti(?:r|ssez)`,
  String.raw`(?:amas|pel|pic)(?:ar|amos|a(?!\p{L}))|bat(?:ir|imos|e(?!\p{L}))|coc(?:er|emos|in)|cu[eé]c|escurr|(?:so)?fre(?:ír|ímos)|herv(?:ir|imos)|hornea|sazon|tritur|troce`,
  'condi(?:re|te)|cuoc|frigg|frull|impast|inforn|sbatt|soffrigg|trit(?:are|ate)',
]
const COOKING = new RegExp(String.raw`(?<!\p{L})(?:${COOKING_STEMS.join('|')})`, 'iu')
const ALL = new RegExp(
  String.raw`(?<!\p{L})(?:(?:${KITCHEN.join('|')})(?!\p{L})|(?:${[...KITCHEN_STEMS, ...COOKING_STEMS].join('|')})\p{L}*)`,
  'giu',
)

/** A longer text with only one kitchen verb uses it by chance. */
export const MAX_LENGTH_PER_VERB = 300

export function countKitchenVerbs(text: string): number {
  return new Set(text.toLowerCase().match(ALL)).size
}

/** Words that begin an instruction. Elsewhere in a text, most of them don't suggest cooking. */
const FIRST_WORDS =
  /^(?:brown(?= (?:it|the|them|\d+)\b)|drop|flip|keep|layer|leave|let|makes?|return|set aside|top(?= with\b)|turn|wait|wash|fai(?:re|tes)|laisse[rz]|mett(?:re|ez))\b/i

/** "Then add the rice", "Gradually stir in the milk", "In a large pot, melt the butter" */
const BEFORE_VERB =
  /^(?:(?:then|now|next|finally|meanwhile|also|\p{L}{3,}ly),?\s|(?:after|in|on|once|using|when|with)\s[^,.:]{1,60},\s)+/iu

export function beginsWithInstruction(written: string): boolean {
  const text = written.replace(BEFORE_VERB, '')
  if (/^(?:drizzle|scoop|slice|spoon|sprinkle|squeeze) of\s/i.test(text)) return false
  return FIRST_WORDS.test(text) || countKitchenVerbs(text.split(/[\s,]/, 1)[0] ?? '') > 0
}

/** German instructions end with their verb: "Zwiebeln in Butter dünsten" */
export const isInstruction = (text: string) =>
  beginsWithInstruction(text) ||
  countKitchenVerbs(/\s(\p{Ll}+e[lr]?n)\.?$/u.exec(text)?.[1] ?? '') > 0

/** Words of somebody telling a story rather than giving instructions. */
export const STORY_WORDS = /\b(?:I|[Ww]e|[Mm]y|[Oo]ur)\b/

/** Verbs such as "mix", "cut" and "cover" don't count, because gardeners and builders use them too. */
export const isCooking = (text: string) =>
  /\b(?:bak|beat|blend|boil|chill|chop|cook|cups?\b|dic(?:e|ing)|drizzl|freez|fry|garnish|grat(?:e|ing)|grill|knead|marinat|mash|melt|minc|oven|preheat|refrigerat|roast|saut|season|serv(?:e|ing)|simmer|slic|sprinkl|steam|stir|tbsp|toast|toss|tsp|whisk|\d[ -]?[ct]\.\s)/i.test(
    text,
  ) ||
  /\d ?[ET]L(?!\p{L})/u.test(text) ||
  isForeignCooking(text) ||
  hasOvenTemperature(text)

/** Whether the text says "bake" or "fry" in German, French, Spanish or Italian. */
export const isForeignCooking = (text: string) => COOKING.test(text)

/** Instructions such as "Mix and heat slowly", which nobody writes below a shopping list */
const COMBINING = new RegExp(
  [
    String.raw`(?:^|[.!]\s+)(?:beat|blend|combine|cream|dissolve|knead|layer|marinate|melt|mix|stir|toss|whisk|mélange[rz]|battre|fouette[rz])(?!\p{L})`,
    String.raw`(?<!\p{L})(?:add|combine|cook|heat|mix|put)\s(?:\p{L}+\s)?(?:all|everything|ingredients|together)(?!\p{L})`,
    String.raw`(?<!\p{L})(?:ver|unter|zusammen)(?:heben|knete|meng|misch|rühr)`,
  ].join('|'),
  'imu',
)
/** Words of somebody who plans a meal: "Mash the potatoes on Sunday" */
const PLAN =
  /(?<!\p{L})(?:(?:mon|tues|wednes|thurs|fri|satur|sun)day|to(?:day|night|morrow)|birthday|heute|morgen|(?:mon|diens|donners|frei|sams|sonn)tag|mittwoch|ce soir|demain|lundi|mardi|mercredi|jeudi|vendredi|samedi|dimanche)(?!\p{L})/iu

export const isPlan = (text: string) => PLAN.test(text)
export const saysToCombine = (text: string) => COMBINING.test(text) && !isPlan(text)

/** Titles such as "Lip balm" and "How to clean an oven". */
const NO_DISH =
  /(?<!\p{L})(?:slime|play[ -]?(?:dough|doh)|soap|shampoo|balm|scrub|lotion|(?:face|hair) mask|bath bombs?|candles?|cleaner|paint|fertili[sz]er)$|^how to (?:clean|dye|get rid|kill|remove|unclog|wash)(?!\p{L})/iu
const NO_FOOD =
  /(?<!\p{L})(?:(?<!edible )glue|borax|shaving \p{L}+|soap|shampoo|detergent|beeswax|compost|potting \p{L}+|paint)(?!\p{L})/iu

/** "Shopping", "Food log 3 May" and "Freezer", but not "Freezer jam" */
const LIST =
  /^(?:(?:my |weekly )?(?:shopping|grocer(?:y|ies)|food (?:log|diary)|meal plan\p{L}*|diary)|what i ate|(?:things )?to buy|einkauf\p{L}*|essensplan|speiseplan|wochenplan|tagebuch|(?:liste (?:de|des) )?courses|à acheter|(?:pantry|freezer|fridge|vorrat|vorräte)(?=:?$))(?!\p{L})/iu

/** Whether lists with this name contain food, but not how to cook it. */
export const isListName = (text: string) => LIST.test(text.replace(/^[^\p{L}]+/u, ''))

/** Instructions for gardening and crafts can have ingredients and a method too. */
export const makesFood = ({ title, ingredients }: Pick<FoundRecipe, 'title' | 'ingredients'>) =>
  !NO_DISH.test(title ?? '') && !ingredients.some(({ text }) => NO_FOOD.test(text))

/** Whether the shopping list sorts this among the foods. */
export const isSoldAsFood = (name: string) =>
  ![undefined, 'Home and care'].includes(usualAisle({ name, unit: null })?.name)

/** "Gas 4", "gas mark 6" */
const GAS = String.raw`(?<!\p{L})gas\s?(?:(?:mark|mk\.?|no\.?)\s?)?\d(?!\d)`
const TEMPERATURE = String.raw`\d\s*(?:°|º|(?:degrees?|grad)(?!\p{L})|(?<=\d{3}\s?)[CF](?!\p{L}))`
const TEMPERATURE_OR_TIME = new RegExp(String.raw`${TEMPERATURE}|${GAS}|\d\s*${TIME_UNIT}`, 'iu')

/** "Bake at 350 for 20 min", "Bake 350 until done", but not "Bake 100 cookies" */
const OVEN_SETTING = String.raw`(?<!\p{L})(?:bak|broil|cook|heat|oven|roast)\p{L}*(?:[^.;]{0,60}\s(?:at|in|to))?\s[1-5]\d[05](?=\s*(?:$|[-–.,;()]|(?:about|for|oven|till|until)\b|\d))`
/** "180 for 35-40 mins", "160 fan" */
const OVEN_AND_TIME = String.raw`(?<![\d.,/])[12]\d0\s(?:fan(?!\p{L})|for\s(?:about\s)?\d[^.;]{0,12}${TIME_UNIT})`
/** Only ovens are at 100 degrees or more. "It's 8° at night" may be in a packing list. */
const OVEN_TEMPERATURE = new RegExp(
  String.raw`\d\d${TEMPERATURE}|${GAS}|${OVEN_SETTING}|${OVEN_AND_TIME}`,
  'imu',
)

export const hasOvenTemperature = (text: string) => OVEN_TEMPERATURE.test(text)

/** A text such as "Preheat the oven to 180 °C" is a step, even if it is formatted as a heading. */
export const hasTemperatureOrTime = (text: string) => TEMPERATURE_OR_TIME.test(text)
