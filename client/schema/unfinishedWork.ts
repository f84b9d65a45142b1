/** True for the rows of `client_state` with new notes and recordings that the person hasn't saved yet. */
export const UNFINISHED_WORK_SQL = "(name GLOB 'phone-new-note:*' OR name GLOB 'recording-draft:*')"
