export const ACTION = {
  undo: 'Undo',
  tryAgain: 'Try again',
  openSettings: 'Open Settings',
}
