import { z } from 'zod'

const MAX_FENDLE_PATHS = 3

// The model also reads these descriptions of the fields.
const PATHS = `Fendles this note belongs on, deepest first. The FIRST one is its home. Usually one. Only use two or three when the note genuinely spans two areas. Each one must be COPIED EXACTLY from the list of fendles above: the whole path, and only the part before the " — ". A path that is not on that list is thrown away and the note is not filed there.`
const NO_PATHS = 'This person has no fendles yet. Answer with an empty list.'
const NEW_FENDLE = 'One fendle worth creating, or null. Almost always null.'
const PARENT =
  'An existing fendle path from the list above, copied exactly. The new fendle goes under it.'
const TITLE = `3 to 7 words describing what was saved. Never a platform name ("Instagram Reel", "TikTok Video") or category word. Null when content is a bare URL or there is not enough information.`
const CONFIDENCE = 'How sure you are about the fendle. 0 to 1.'

/** The schema of a model's answer to where a new note belongs. */
export function buildCaptureFastAnswerSchema(fendlePaths: readonly string[]) {
  const hasFendles = fendlePaths.length > 0
  return z.object({
    // Not an enum, so that one miscopied path doesn't invalidate the others.
    fendle_paths: z
      .array(z.string())
      .max(hasFendles ? MAX_FENDLE_PATHS : 0)
      .describe(hasFendles ? PATHS : NO_PATHS),
    new_fendle: z
      .object({
        parent_path: z.string().describe(PARENT),
        name: z.string().describe('Two or three words.'),
      })
      .nullable()
      .describe(NEW_FENDLE),
    title: z.string().nullable().describe(TITLE),
    confidence: z.number().min(0).max(1).describe(CONFIDENCE),
  })
}
