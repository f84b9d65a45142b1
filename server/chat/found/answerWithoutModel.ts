import { replaceAddresses } from '@fendles/core/links/addressesInText'
import { markdownToPreviewText } from '@fendles/core/note-text/preview'
import { cutText } from '@fendles/core/values/cutText'
import { citationTag } from '@fendles/core/wire/chat'
import type { ServerContext } from '../../context'
import { clockOf } from '../../people/personClock'
import { type Concept, conceptsOf } from '../../search/synonyms'
import { findKeyPoints } from '../../sources/keyPoints'
import { chat_threads } from '../../storage/serverTables'
import { makeChanges } from '../changes/makeChanges'
import { parseCommand } from '../changes/phrases'
import { readAskedPages } from '../readAskedPages'
import { type AttachmentText, readAttachment } from '../readAttachment'
import type { Turn } from '../turns'
import { findAgenda } from './agenda'
import { escapeNoteText, escapePlainText } from './escapeNoteText'
import { type AskedFendle, findAskedFendle } from './findAskedFendle'
import { findRelevantWords } from './findRelevantWords'
import {
  NOT_SEARCHED,
  noteLine,
  sayAgenda,
  sayFoundNotes,
  sayNotesOn,
  sayNotesSaved,
} from './foundAnswer'
import { citationOf, citationsOfNotes, findNotes } from './foundNotes'
import { findLinesAbout, findMatchingWords, readWholeNote } from './notePassages'
import { recipeLines } from './recipeLines'
import { notesSavedIn, savedTimeIn, savedWithin } from './savedTime'

const MAX_EXCERPT_LENGTH = 1500

const EXAMPLES = `Ask about something in your notes, such as “What did I save about Lisbon?”, or about a day, such as “What do I have to do tomorrow?”. ${NOT_SEARCHED}

You can also write:

- “File this under Garden” or “Plan this for Friday”, with a note that you point at with “@”
- “Make a note: …”
- “Make a fendle …”`

const HOW_MUCH = /\bhow (?:much|many)\b/i
const FOR_SERVINGS = /\bfor ([1-9]\d{0,2}) (?:guests|people|persons|portions|servings)\b/i

const NEEDS_MODEL =
  'This needs an AI provider, which this server doesn’t have. Nothing was changed.'

/**
 * Matches requests that only a model can carry out, by their first words. Some of these words can also begin a search,
 * as in "Plan for the garden" or "Set list", so they only match before a word like "my" or "this".
 */
const NEEDS_MODEL_PATTERN =
  /^(?:please,? )?(?:(?:add|archive|compare|convert|create|delete|explain|make|merge|move|organi[sz]e|put|remind|remove|rename|summari[sz]e|translate|undo|write)\b(?!['’]| of\b)|(?:change|clean|draft|file|mark|plan|schedule|set|sort|tag|tick|turn) (?:all|an?|every\w*|it|me|my|our|that|the|them|these|this|those|under|up)\b)(?!.*\?\s*$)/is

/** Quotes matching notes and carries out a few known commands. */
export async function answerWithoutModel(context: ServerContext, turn: Turn): Promise<void> {
  const { rows, question, tell } = turn
  const say = (...paragraphs: (string | false)[]) =>
    tell({ type: 'delta', text: paragraphs.filter(Boolean).join('\n\n') })

  const command = parseCommand(turn)
  if (command) {
    const { answers, noteIds } = await makeChanges(context, turn, [command])
    // If only one note is cited, "this" refers to it in the next question.
    tell({ type: 'citations', citations: citationsOfNotes(rows, noteIds) })
    say([answers.join('\n\n'), ...noteIds.map(citationTag)].join(' '))
    return
  }
  const text = replaceAddresses(question.content, () => '')
  const words = findRelevantWords(text)
  const pages = await pagesAnswer(context, turn)
  if (pages) return say(pages)

  const attached = await readAttachment(context, turn)
  const inFile = attached && (await attachedAnswer(attached, words))
  if (attached?.isAsked) return say(inFile?.text ?? '')

  const ofRecipe = recipeAnswer(turn, text)
  if (ofRecipe) return say(ofRecipe)

  if (NEEDS_MODEL_PATTERN.test(question.content)) {
    // If `context.ai` is set, the model has failed, and `answerByModel` has already said so.
    return say(context.ai ? 'Nothing was changed.' : NEEDS_MODEL, EXAMPLES)
  }
  if (question.referencedItemIds?.length) return say(...(await notesAnswer(context, turn, words)))
  const agenda = await findAgenda(rows, text, clockOf(rows))
  if (agenda) {
    sayAgenda(turn, agenda)
    // A note may say "Race on 9 May" without a task or an event.
    const inNotes =
      agenda.emptyMonth && (await findNotes(context, turn, { text: agenda.emptyMonth }))
    if (!inNotes || inNotes.notes.length === 0) return
    say('\n\n')
    return sayFoundNotes(turn, inNotes)
  }
  const saved = savedTimeIn(text, clockOf(rows))
  if (saved && findRelevantWords(saved.rest).length === 0) {
    return sayNotesSaved(turn, notesSavedIn(turn, saved), saved.period)
  }
  const fendle = saved ? null : findAskedFendle(rows, text)
  if (fendle?.wantsAll) return sayFendle(context, turn, fendle)

  tell({ type: 'phase', name: 'retrieve_context', status: 'started' })
  const found = saved
    ? await findNotes(context, savedWithin(turn, saved), { text: saved.rest })
    : await findNotes(context, turn, { text })
  tell({ type: 'phase', name: 'retrieve_context', status: 'done' })
  const isSaid = found?.notes.some(({ onFendle }) => onFendle === undefined)
  if (fendle && !isSaid) return sayFendle(context, turn, fendle)
  if (!found) return say(EXAMPLES)
  if (inFile?.isAbout) say(`${inFile.text}\n\n`)
  sayFoundNotes(turn, found)
}

/** Lists notes that say the fendle's name first, because many fendles also hold notes about other things. */
async function sayFendle(
  { meaning }: ServerContext,
  turn: Turn,
  { name, noteIds }: AskedFendle,
): Promise<void> {
  const concepts = conceptsOf(name)
  const saying = new Set(await meaning.notesSaying(turn.rows.account, { concepts }))
  const sorted = noteIds.toSorted((a, b) => Number(saying.has(b)) - Number(saying.has(a)))
  sayNotesOn(turn, { name, noteIds: sorted })
}

async function pagesAnswer(context: ServerContext, turn: Turn): Promise<string | null> {
  const { read, failed } = await readAskedPages(context, turn)
  const parts: string[] = []
  for (const page of read) {
    const summary = await findKeyPoints(null, page, turn.stopped)
    const points = summary?.keyPoints.map(({ text }) => text) ?? [
      page.description ?? cutText(page.text, MAX_EXCERPT_LENGTH),
    ]
    const lines = points.filter(Boolean).map((point) => `- ${escapePlainText(point)}`)
    parts.push(`**${escapePlainText(page.title ?? page.url)}**\n\n${lines.join('\n')}`)
  }
  parts.push(...failed.map((address) => `I couldn’t read ${escapePlainText(address)}.`))
  return parts.join('\n\n') || null
}

async function attachedAnswer(
  attached: AttachmentText,
  words: readonly Concept[],
): Promise<{ text: string; isAbout: boolean }> {
  const name = escapePlainText(attached.name)
  if ('problem' in attached) {
    return { text: `I couldn’t read ${name}. ${attached.problem}`, isAbout: false }
  }
  const text = attached.words.trim()
  if (text === '') return { text: `I found no words in ${name}.`, isAbout: false }
  const { lines, foundWords } = await findLinesAbout({ text }, words)
  const isAbout = foundWords.size > 0
  const shown = isAbout ? lines : cutText(text, MAX_EXCERPT_LENGTH).split('\n')
  const isCut = !isAbout && text.length > MAX_EXCERPT_LENGTH
  return { text: `${name} says:\n\n${quote([...shown, ...(isCut ? ['…'] : [])])}`, isAbout }
}

function quote(lines: readonly string[]): string {
  // Two spaces at the end of a line keep the line break in Markdown.
  return lines.map((line) => `> ${escapePlainText(line.trim())}`).join('  \n')
}

function recipeAnswer(
  { rows, threadId, question: { content, recipeView } }: Turn,
  text: string,
): string | null {
  const recipeId = rows.find(chat_threads, threadId)?.recipe_id
  const [forServings, number] = FOR_SERVINGS.exec(text) ?? []
  const cookingServings = number ? Number(number) : (recipeView?.cookingServings ?? null)
  const view = { units: recipeView?.units ?? 'original', cookingServings }
  const recipe = recipeId && recipeLines(rows, recipeId, view)
  if (!recipe) return null
  const words = findRelevantWords(forServings ? text.replace(forServings, '') : text)
  const isAbout = (line: string) => findMatchingWords(line, words).length > 0
  const isForAll = forServings && words.length === 0 && recipe.servings === cookingServings
  const amounts = isForAll ? recipe.ingredients : recipe.ingredients.filter(isAbout)
  const isAmountAsked = amounts.length > 0 && HOW_MUCH.test(content)
  const lines = isAmountAsked ? amounts : [...amounts, ...recipe.steps.filter(isAbout)]
  if (lines.length > 0) return lines.map((line) => `- ${escapePlainText(line)}`).join('\n')
  const asked = words.map(({ word }) => `“${escapePlainText(word)}”`).join(' or ')
  const missing = asked && `This recipe doesn’t say ${asked}. `
  return `${missing}Without an AI provider, I only find what the recipe says, such as “How much sugar?”.`
}

async function notesAnswer(
  context: ServerContext,
  { rows, question, tell }: Turn,
  words: readonly Concept[],
): Promise<string[]> {
  const { referencedItemIds = [] } = question
  const notes = referencedItemIds.flatMap((id) => readWholeNote(context, rows, id) ?? [])
  if (notes.length === 0) return ['I only read your own notes, and this isn’t one of them.']
  const said = await Promise.all(
    notes.map(async (note) => ({ ...note, ...(await findLinesAbout(note, words)) })),
  )
  const citations = said.map(({ lines, ...note }) =>
    citationOf({ ...note, snippet: lines[0] ?? '' }),
  )
  tell({ type: 'citations', citations })
  const unsaid = words.filter((word) => !said.some((note) => note.foundWords.has(word)))
  const missing = unsaid.map(({ word }) => `“${escapePlainText(word)}”`).join(' or ')
  return [
    missing && `It doesn’t say ${missing}.`,
    said
      .map(({ id, title, lines }) =>
        lines.length > 1
          ? `**${escapePlainText(title)}** ${citationTag(id)}\n\n${lines.map((line) => `- ${escapeNoteText(line)}`).join('\n')}`
          : noteLine({ id, title, text: markdownToPreviewText(lines[0]) }),
      )
      .join('\n\n'),
  ]
}
