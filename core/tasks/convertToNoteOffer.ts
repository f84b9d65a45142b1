const MIN_SUBTASKS_FOR_OFFER = 12

/** Whether a task's page offers to turn its long list of subtasks into a note. */
export function offersConvertToNote(subtaskCount: number): boolean {
  return subtaskCount >= MIN_SUBTASKS_FOR_OFFER
}
