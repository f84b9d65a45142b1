/*
 * Answers the server's questions to an AI model from prepared tables, so that the sample library
 * gets the same result each time. A question calls its notes n1, n2 and so on, so the code
 * recognises each note by the beginning of its text, looks up its sample name in the tables, and
 * answers with the name from the question. Answers pass through the schema of the question. A
 * question without a prepared answer, or a request to write text, ends in a `NoAnswerError`.
 */
import { isInboxFendle } from '@fendles/core/fendles/inboxFendle'
import { notes } from '@fendles/core/schema/notes'
import { type Ai, NoAnswerError } from '../ai/ai'
import type { AccountRows } from '../storage/accountRows'
import {
  alone,
  descriptions,
  fits,
  leftOut,
  newFendles,
  newShape,
  order,
  unsure,
} from './library/answers'
import { sampleNoteId } from './sampleOperations'
import type { SampleFendle } from './sampleTypes'

/** The line above each note in a question to the model, such as `n12` or `n12 "Soup"`. */
const NOTE_NAMES = /(?:^|\n)(n\d+)(?: ".*")?\n/

export function sampleModel(rows: AccountRows, library: readonly SampleFendle[]): Ai {
  const pathOf = new Map(notePaths(library))
  // The texts are read once, when the model is made, so the notes must be stored by then. Notes
  // with the same beginning share a key, and the last one wins.
  const noteByStart = new Map(
    [...pathOf.keys()].map((note) => {
      return [startOf(rows.find(notes, sampleNoteId(note))?.content ?? ''), note]
    }),
  )

  /** `name` is the note's name in the material, `note` its name in the sample library. */
  function notesIn(material: string): { name: string; note: string }[] {
    // Splitting on a pattern with a group keeps the names. The four lines n1, Soup, n2, Rice give
    // an empty string, "n1", "Soup", "n2", "Rice". Without the first part, names are at even
    // indexes, each followed by its text. Notes that match no sample note are left out.
    const [, ...parts] = (material.split('\n\nThe notes:\n')[1] ?? '').split(NOTE_NAMES)
    return parts.flatMap((name, index) => {
      const note = index % 2 === 0 && noteByStart.get(startOf(parts[index + 1] ?? ''))
      return note ? [{ name, note }] : []
    })
  }

  const answers: Record<string, (material: string) => unknown> = {
    fits: (material) => ({
      notes: notesIn(material).map(({ name, note }) => {
        const [fendle_path = null, confidence = 0] = fits[note] ?? []
        return { note: name, fendle_path, sentence: 'p0s0', confidence }
      }),
    }),
    new_fendles: (material) => {
      const questionNotes = notesIn(material)
      const namesOf = (wanted: string[]) =>
        questionNotes.filter(({ note }) => wanted.includes(note)).map(({ name }) => name)
      return { fendles: newFendles.map((one) => ({ ...one, notes: namesOf(one.notes) })) }
    },
    descriptions: () => ({
      fendles: Object.entries(descriptions).map(([fendle_path, description]) => {
        return { fendle_path, description }
      }),
    }),
    order: () => order,
    new_shape: () => ({ families: plannedFamilies(library) }),
    sorted_notes: (material) => {
      // The line "f3 Travel / Lisbon — Trips" gives the name f3 and the path "Travel / Lisbon";
      // the description after the dash is optional.
      const listed = [...material.matchAll(/^(f\d+) (.+?)(?: — .*)?$/gm)]
      const nameOf = new Map(listed.map(([, name = '', path = '']) => [path, name]))
      return {
        notes: notesIn(material).map(({ name, note }) => {
          const current = fits[note]?.[0] ?? pathOf.get(note) ?? ''
          // A note in `unsure` can go to several fendles. Any other goes to its place in the new
          // shape, or else stays where it is. Notes in `alone` get an empty list, and paths that
          // the question doesn't list are dropped.
          const paths = unsure[note] ?? [shapedPath(note) ?? current]
          const isPlaced = !alone.includes(note)
          return {
            note: name,
            fendles: isPlaced ? paths.flatMap((path) => nameOf.get(path) ?? []) : [],
          }
        }),
      }
    },
  }
  return {
    model: 'sample',
    async answer({ name, schema, material }) {
      const answer = answers[name]
      if (!answer) throw new NoAnswerError(`The sample model has no answer to "${name}".`)
      return schema.parse(answer(material))
    },
    // biome-ignore lint/correctness/useYield: the sample has no text to write.
    async *write() {
      throw new NoAnswerError('The sample model can’t write text.')
    },
  }
}

/**
 * Returns the beginning of a note's text without spaces. It is the same for the copy in a question,
 * which is shortened and can contain markers such as "[p0s0]".
 */
function startOf(text: string): string {
  // The markers go first, because their pattern includes the space behind them. The cut comes
  // last, so that markers and spaces don't use up the 80 characters.
  return text
    .replace(/\[p\d+s\d+\] /g, '')
    .replace(/\s/g, '')
    .slice(0, 80)
}

function shapedPath(note: string): string | undefined {
  return Object.keys(newShape).find((path) => newShape[path]?.notes.includes(note))
}

/**
 * Paths look like "Travel / Lisbon", because `above` already ends with a separator. Tasks count as
 * notes here, since each has its own note under the task's name; events and things are skipped.
 */
function notePaths(fendles: readonly SampleFendle[], above = ''): [note: string, path: string][] {
  return fendles.flatMap(({ name, holds = [], fendles: inner = [] }) => {
    const onFendle = holds.flatMap((entry) => {
      const note = 'note' in entry ? entry.note : 'task' in entry ? entry.task : null
      return note === null ? [] : [[note, above + name] as [string, string]]
    })
    return [...onFendle, ...notePaths(inner, `${above}${name} / `)]
  })
}

/** The library's fendles without those in `leftOut`, plus the new ones in `newShape`. */
function plannedFamilies(library: readonly SampleFendle[]) {
  const added = Object.entries(newShape).map(([path, { description }]) => {
    const [family = '', name = ''] = path.split(' / ')
    return { family, name, description }
  })
  const families = library.filter(({ name }) => !isInboxFendle({ parentId: null, name }))
  // The set keeps a family once, existing ones first. A family that exists only in `newShape`
  // follows with an empty description and just its added fendles.
  const names = new Set([...families.map(({ name }) => name), ...added.map(({ family }) => family)])
  return [...names].map((family) => {
    const before = families.find(({ name }) => name === family)
    const kept = (before?.fendles ?? []).filter(
      ({ name }) => !leftOut.includes(`${family} / ${name}`),
    )
    const inner = [...kept, ...added.filter((one) => one.family === family)]
    return {
      name: family,
      description: before?.description ?? '',
      fendles: inner.map(({ name, description = '' }) => ({ name, description })),
    }
  })
}
