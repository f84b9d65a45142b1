import type { FilingProgress } from '@fendles/client/reads/filingProgress'
import type { PageSection } from '@fendles/core/editor-messages/pageSections'
import { ACTION } from '@fendles/core/wording/action'
import { FILING_FAILED_WORDS, hasFilingFailed } from '../capture/way/filingState'

/** What its one button does. */
export type QuestionPress = 'keep' | 'fileAgain'

type NoteQuestion = { section: PageSection; press: QuestionPress }

/** What the Librarian would like to know: whether its guess was right, or whether to try again. */
export function noteQuestion(filing: FilingProgress): NoteQuestion | null {
  if (filing.fendles.length > 0) {
    return filing.isGuess ? question('Best guess', 'Keep here', 'keep') : null
  }
  return hasFilingFailed(filing)
    ? question(FILING_FAILED_WORDS, ACTION.tryAgain, 'fileAgain')
    : null
}

function question(text: string, answer: string, press: QuestionPress): NoteQuestion {
  return { section: { kind: 'actions', text, buttons: [{ key: press, text: answer }] }, press }
}
