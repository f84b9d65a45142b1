const MIN_SUBTASKS_FOR_OFFER = 12

/** Whether to suggest turning a task with this many subtasks into a note. */
export function offersConvertToNote(subtaskCount: number): boolean {
  return subtaskCount >= MIN_SUBTASKS_FOR_OFFER
}
