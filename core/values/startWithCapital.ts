/** Capitalizes the first letter, but leaves names with their own capitals ("iPhone") alone. */
export function startWithCapital(text: string): string {
  const first = firstCharacter(text)
  // A Georgian word is written either all in capitals or without any.
  if (!/^(?!\p{Script=Georgian})\p{Ll}$/u.test(first)) return text

  const rest = text.slice(first.length)
  const restOfWord = /^\S*/.exec(rest)?.[0] ?? ''
  if (/\p{Lu}/u.test(restOfWord)) return text

  const capital = first.toLocaleUpperCase()
  // "ß" would become "SS".
  return capital === firstCharacter(capital) ? capital + rest : text
}

function firstCharacter(text: string): string {
  const [first = ''] = text
  return first
}
