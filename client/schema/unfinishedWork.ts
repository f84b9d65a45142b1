import { Sql } from '@fendles/core/schema/sql'
import { TYPED_RECIPE_SQL } from './recipeDrafts'

/**
 * True for the rows of `client_state` with new notes, tasks and recordings that the person hasn't saved
 * yet, with questions that they haven't asked, and with words in a field or a form that they haven't
 * left.
 */
export const UNFINISHED_WORK_SQL = Sql`(name GLOB 'phone-new-note:*' OR name GLOB 'recording-draft:*'
  OR name GLOB 'unfinished-edit:*' OR name GLOB 'chat-draft:*' OR ${TYPED_RECIPE_SQL})`
