/** How what is new in a conversation comes in, for `FadeInOnce`. Reduced motion leaves it out. */
export const CHAT_MOTION = {
  userRow: { durationMs: 220, fromTranslateY: -12 },
  assistantRow: { durationMs: 220 },
  thinkingLine: { durationMs: 220, delayMs: 160 },
} as const
