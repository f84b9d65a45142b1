import { quoteText, Sql } from '@fendles/core/schema/sql'

/** The device fact with the questions that the server doesn't have yet. */
export const CHAT_QUEUE = 'pref_chat_queue_unsent'
/** Begins the names of facts with a question about a recipe, which has no conversation yet. */
export const RECIPE_QUESTION_PREFIX = 'ask-unsent:'

/** One row a question. The empty text stands for none. */
export const QUEUED_QUESTIONS_SQL = Sql`client_state s, json_each(iif(json_valid(s.value), s.value, '[]')) q
  WHERE s.name = ${quoteText(CHAT_QUEUE)}`
