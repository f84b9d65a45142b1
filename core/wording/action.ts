/** The labels of the buttons that come with messages. */
export const ACTION = {
  undo: 'Undo',
  tryAgain: 'Try again',
  openSettings: 'Open Settings',
}
