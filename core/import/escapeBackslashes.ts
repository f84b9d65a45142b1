import { maskFormulas } from '../note-text/lexing/formulas'
import { latexInDollars } from './latexInDollars'
import { changeLines, changeWords } from './outsideCode'

/** Backslashes that notes wouldn't show, such as one of those in "\\nas\*.txt". */
const HIDDEN_BACKSLASHES = /\\+(?=([!-/:-@[\]^-`{-~]))|\\{2,}/g

/**
 * From a Windows path such as "\\nas\photos" or "C:\*.txt" to the end of its line. Doesn't match "C:\\*.txt", in which
 * the backslashes are already escaped.
 */
const FROM_PATH = /(?<![^\s"'(])(?:[a-z]:|\\\\[\w.-]+)\\(?!\\).*/gi

/** Escapes the backslashes in a line of plain text, so that the note shows all of them. */
export function escapeBackslashes(line: string): string {
  const masked = maskFormulas(line)
  return line.replace(HIDDEN_BACKSLASHES, (run, sign, at) => {
    return masked[at] === '\\' ? run + run + (sign ? '\\' : '') : run
  })
}

/**
 * For text that may be Markdown. In it, only the backslashes in Windows paths and around formulas are certain not to be
 * escapes.
 */
export function keepBackslashes(text: string): string {
  return changeLines(latexInDollars(text), (line) =>
    changeWords(line, (words) => words.replace(FROM_PATH, escapeBackslashes)),
  )
}
