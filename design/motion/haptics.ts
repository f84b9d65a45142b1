type Pattern = 'light' | 'soft' | 'medium' | 'selection' | 'success' | 'error'

const patterns = {
  send: 'light',
  taskCheck: 'light',
  openThread: 'light',
  tilePress: 'light',
  sheetCommit: 'light',
  catchUpAccept: 'light',
  voiceRecordDone: 'light',
  messageAction: 'light',
  pageTurn: 'light',
  rowDrop: 'light',
  catchUpSkip: 'soft',
  stopGeneration: 'medium',
  voiceRecordStart: 'medium',
  holdMenu: 'medium',
  catchUpThreshold: 'selection',
  captureUnfurl: 'selection',
  chipToggle: 'selection',
  fendleSelect: 'selection',
  rowLift: 'selection',
  turnSuccess: 'success',
  messageFailure: 'error',
} as const satisfies Record<string, Pattern>

export type HapticAction = keyof typeof patterns

/** Does nothing on devices without haptic feedback. */
export function haptic(action: HapticAction): void {
  play(patterns[action]).catch(() => {})
}

async function play(pattern: Pattern): Promise<void> {
  // Loaded on first use, so that it doesn't slow down the start of the app.
  const service = await import('expo-haptics')
  switch (pattern) {
    case 'selection':
      return service.selectionAsync()
    case 'success':
      return service.notificationAsync(service.NotificationFeedbackType.Success)
    case 'error':
      return service.notificationAsync(service.NotificationFeedbackType.Error)
    case 'light':
      return service.impactAsync(service.ImpactFeedbackStyle.Light)
    case 'soft':
      return service.impactAsync(service.ImpactFeedbackStyle.Soft)
    case 'medium':
      return service.impactAsync(service.ImpactFeedbackStyle.Medium)
  }
}
