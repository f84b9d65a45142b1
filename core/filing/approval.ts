/** If the confidence in the fendle chosen for a note is lower than this, the person is asked to confirm it. */
export const APPROVAL_ASK_THRESHOLD = 0.85
