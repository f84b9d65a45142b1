import { isNumber, stemmedWords, stemsOf } from '../filing/noteStems'

/**
 * Each line is a group of synonyms. A stem can only be in one group: "training" isn't listed with
 * "exercise", because its stem "train" is already listed with "railway".
 */
const GROUPS = `
  cook recipe dish bake ingredient
  dinner meal supper
  breakfast brunch
  dessert cake sweet pudding
  drink beverage cocktail juice
  grocery shopping supermarket
  restaurant cafe bistro
  doctor physician clinic hospital medical
  dentist tooth teeth
  medicine pill prescription drug
  ill sick flu fever
  exercise workout gym fitness
  run jog marathon
  bike bicycle cycling
  car vehicle garage
  trip travel journey vacation holiday
  flight plane airport airline
  train railway station
  hotel hostel accommodation
  home house apartment flat
  furniture sofa chair table
  repair fix mend broken
  clean tidy wash laundry
  garden plant flower seed
  tree birch oak
  pet dog cat puppy kitten
  kid child baby toddler
  parent mother father mom dad mum
  brother sister sibling
  wedding marriage
  birthday anniversary
  party celebration
  gift present
  money budget finance saving
  invoice bill payment receipt
  bank account loan mortgage
  tax vat
  insurance policy claim
  job career employment
  meeting appointment call
  boss manager
  colleague coworker team
  school class lesson homework
  teacher professor
  university college study
  book novel
  film movie cinema
  series show episode
  song music album concert
  picture photo image photograph
  painting drawing sketch art
  phone mobile
  computer laptop
  password login credential
  bug error problem issue
  idea thought inspiration
  goal aim resolution
  clothes coat jacket dress
  shoe boot sneaker
  rain weather storm
  sea beach ocean
  mountain hike trail
  town city
`

/** A word of the query: its stem and the stems of its synonyms. */
export type Concept = { stem: string; synonyms: string[] }

/** Shorter prefixes would match too many words. */
const MIN_PREFIX_LENGTH = 3

/** Whether longer words that begin with this stem also match, as in the search on devices: "parro" finds "parrot". */
export function matchesAsPrefix(stem: string): boolean {
  return stem.length >= MIN_PREFIX_LENGTH
}

const SYNONYMS = new Map<string, string[]>()
for (const line of GROUPS.trim().split('\n')) {
  const stems = [...stemmedWords(line)].map(({ stem }) => stem)
  for (const stem of stems)
    SYNONYMS.set(
      stem,
      stems.filter((other) => other !== stem),
    )
}

/** The relevant words of a query. If all are common, as in "books to read", uses those of more than three letters. */
export function conceptsOf(query: string): Concept[] {
  const words = [...stemmedWords(query)]
  // Short numbers are ignored, because most notes contain a "2".
  const numbers = words.filter(({ word }) => isNumber(word) && word.length >= MIN_PREFIX_LENGTH)
  const relevantStems = [...stemsOf(query), ...numbers.map(({ stem }) => stem)]
  const longWords = words.filter(
    ({ word }) => !isNumber(word) && (word.length > 3 || /[^a-z]/.test(word)),
  )
  const stems = relevantStems.length > 0 ? relevantStems : longWords.map(({ stem }) => stem)
  return [...new Set(stems)].map((stem) => ({ stem, synonyms: SYNONYMS.get(stem) ?? [] }))
}
