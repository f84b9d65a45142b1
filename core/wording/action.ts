/** Labels for the buttons on messages. */
export const ACTION = {
  undo: 'Undo',
  tryAgain: 'Try again',
  openSettings: 'Open Settings',
}
