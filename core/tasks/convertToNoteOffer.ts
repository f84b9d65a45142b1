const CONVERT_TO_NOTE_OFFER_FROM = 12

/** A task with this many subtasks is offered to become a note. */
export function offersConvertToNote(subtaskCount: number): boolean {
  return subtaskCount >= CONVERT_TO_NOTE_OFFER_FROM
}
