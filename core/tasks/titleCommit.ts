import { collapseWhitespace } from '../ids/textFolding'

type TitleCommit = { kind: 'rename'; name: string } | { kind: 'keep' }

export function titleCommit(title: string, draft: string): TitleCommit {
  const name = collapseWhitespace(draft)
  return name === '' || name === collapseWhitespace(title)
    ? { kind: 'keep' }
    : { kind: 'rename', name }
}
