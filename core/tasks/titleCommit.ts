import { NAME_MAX_LENGTH } from '../ids/limits'
import { cutText } from '../values/cutText'

type TitleCommit = { kind: 'rename'; name: string } | { kind: 'keep' }

/** What becomes of a task's title once the person has edited it. An emptied one stays. */
export function titleCommit(title: string, draft: string): TitleCommit {
  const name = onOneLine(draft)
  return name === '' || name === onOneLine(title) ? { kind: 'keep' } : { kind: 'rename', name }
}

function onOneLine(text: string): string {
  return cutText(text.replace(/\s+/g, ' ').trim(), NAME_MAX_LENGTH).trim()
}
