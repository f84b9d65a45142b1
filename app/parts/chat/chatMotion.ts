/** For `FadeInOnce`, which skips the animation if reduced motion is on. */
export const CHAT_MOTION = {
  userRow: { durationMs: 220, fromTranslateY: -12 },
  assistantRow: { durationMs: 220 },
  thinkingLine: { durationMs: 220, delayMs: 160 },
} as const
