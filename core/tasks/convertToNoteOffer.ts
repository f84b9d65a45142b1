const CONVERT_TO_NOTE_OFFER_FROM = 12

/** Whether to suggest turning a task with this many subtasks into a note. */
export function offersConvertToNote(subtaskCount: number): boolean {
  return subtaskCount >= CONVERT_TO_NOTE_OFFER_FROM
}
