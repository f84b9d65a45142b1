import { collapseWhitespace } from '../ids/textFolding'

type TitleCommit = { kind: 'rename'; name: string } | { kind: 'keep' }

/** What to do after the person has edited a task's title. If they cleared it, the old title is kept. */
export function titleCommit(title: string, draft: string): TitleCommit {
  const name = collapseWhitespace(draft)
  return name === '' || name === collapseWhitespace(title)
    ? { kind: 'keep' }
    : { kind: 'rename', name }
}
