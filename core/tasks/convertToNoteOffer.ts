const MIN_SUBTASKS_FOR_OFFER = 12

export function offersConvertToNote(subtaskCount: number): boolean {
  return subtaskCount >= MIN_SUBTASKS_FOR_OFFER
}
