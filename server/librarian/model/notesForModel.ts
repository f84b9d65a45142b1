import type { Note } from './librarianWork'

/** Lists the notes under short names such as "n1", because models make mistakes when they copy long ids. */
export function notesForModel(asked: readonly Note[], shorten: (text: string) => string): string {
  return asked
    .map(({ title, content }, index) => {
      const name = title === null ? `n${index + 1}` : `n${index + 1} ${JSON.stringify(title)}`
      return `${name}\n${shorten(content)}`
    })
    .join('\n\n')
}

/** False if the model made up all names of its answer. */
export function namesAnyOf(asked: readonly Note[], answered: readonly { note: string }[]): boolean {
  return answered.length === 0 || answered.some(({ note }) => noteCalled(asked, note))
}

export function noteCalled(asked: readonly Note[], name: string): Note | undefined {
  const [, number] = /^n(\d+)$/.exec(name) ?? []
  return number === undefined ? undefined : asked[Number(number) - 1]
}
