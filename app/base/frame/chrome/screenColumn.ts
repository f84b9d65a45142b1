const SCREEN_MAX_WIDTH = 600

export const screenColumn = {
  width: '100%',
  maxWidth: SCREEN_MAX_WIDTH,
  alignSelf: 'center',
} as const
