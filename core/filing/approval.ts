/** If the confidence is at least this high, a note is filed without asking the person. */
export const APPROVAL_ASK_THRESHOLD = 0.85
