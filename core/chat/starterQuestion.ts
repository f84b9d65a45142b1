const OPENING = 'What did I save about '

export function starterQuestion(fendleName: string): string {
  return `${OPENING}${fendleName}?`
}

/** Shortens “What did I save about Recipes?” to “Recipes”, which fits on a chip. */
export function topicOf(title: string): string {
  return title.startsWith(OPENING) ? title.slice(OPENING.length).replace(/\?$/, '') : title
}
