const OPENING = 'What did I save about '

/** A question to begin with, which every library answers. */
export function starterQuestion(fendleName: string): string {
  return `${OPENING}${fendleName}?`
}

/** What tells a conversation from others in a few words: many begin with the same question. */
export function topicOf(title: string): string {
  return title.startsWith(OPENING) ? title.slice(OPENING.length).replace(/\?$/, '') : title
}
