import { quoteText, Sql } from '@fendles/core/schema/sql'

/** The library fact with the questions that the server doesn't have yet. */
export const CHAT_QUEUE = 'pref_chat_queue_unsent'
/** Prefix of library facts with questions about a recipe that don't have a conversation yet. */
export const RECIPE_QUESTION_PREFIX = 'ask-unsent:'

/** Selects the queued questions, one row each. If there are none, the stored text is empty instead of a JSON list. */
export const QUEUED_QUESTIONS_SQL = Sql`client_state s, json_each(iif(json_valid(s.value), s.value, '[]')) q
  WHERE s.name = ${quoteText(CHAT_QUEUE)}`
