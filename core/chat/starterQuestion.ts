export function starterQuestion(fendleName: string): string {
  return `What did I save about ${fendleName}?`
}
