import { foldForMatch } from '../../ids/textFolding'

/** If a task is at least this long, a note title that begins the same way is hidden. */
const MIN_LENGTH_TO_BEGIN_ALIKE = 20
const MIN_WORDS_TO_COMPARE = 4
const MIN_SHARED_RATIO = 0.7
/** Shorter words are mostly articles and prepositions. */
const MIN_SIGNIFICANT_WORD_LENGTH = 4

/** The note's title as shown next to a task. Null if it repeats the task, or if the task is all that the note says. */
export function noteLineTitle(
  taskText: string,
  noteTitle: string | null,
  isWholeNote: boolean,
): string | null {
  const title = noteTitle?.trim()
  if (isWholeNote || !title || isRedundantNoteTitle(taskText, title)) return null
  return title
}

function isRedundantNoteTitle(taskText: string, noteTitle: string): boolean {
  const task = taskText.trim().toLowerCase()
  const title = noteTitle.trim().toLowerCase()
  if (task === title) return true
  const beginAlike = task.startsWith(title) || title.startsWith(task)
  if (beginAlike && task.length >= MIN_LENGTH_TO_BEGIN_ALIKE) return true

  const taskWords = significantWords(task)
  const titleWords = significantWords(title)
  const fewer = Math.min(taskWords.length, titleWords.length)
  if (fewer < MIN_WORDS_TO_COMPARE) return false
  const shared = taskWords.filter((word) => titleWords.includes(word)).length
  return shared / fewer >= MIN_SHARED_RATIO
}

function significantWords(text: string): string[] {
  return foldForMatch(text)
    .split(' ')
    .filter((word) => word.length >= MIN_SIGNIFICANT_WORD_LENGTH)
}
