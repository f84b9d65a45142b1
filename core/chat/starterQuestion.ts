const OPENING = 'What did I save about '

/** A first question that works in every library. */
export function starterQuestion(fendleName: string): string {
  return `${OPENING}${fendleName}?`
}

/**
 * A short description of a conversation that distinguishes it from others, because many begin with the same question.
 */
export function topicOf(title: string): string {
  return title.startsWith(OPENING) ? title.slice(OPENING.length).replace(/\?$/, '') : title
}
