/** The ground is what is drawn behind a screen. Moods are coloured grounds, one for each part of the day. */
export const MOOD_NAMES = ['dawn', 'meadow', 'dusk', 'night'] as const
export type Mood = (typeof MOOD_NAMES)[number]

export const MOOD_LABELS: Record<Mood, string> = {
  dawn: 'Dawn',
  meadow: 'Meadow',
  dusk: 'Dusk',
  night: 'Night',
}

/** "auto" is the mood for the time of day. */
export type GroundPreference =
  | { kind: 'auto' }
  | { kind: 'plain' }
  | { kind: 'mood'; mood: Mood }
  | { kind: 'custom'; hue: number }

export type GroundTarget = Mood | 'plain' | { customHue: number }

const PLAIN: GroundPreference = { kind: 'plain' }

export function parseGroundPreference(text: string | null): GroundPreference {
  if (text === 'auto') return { kind: 'auto' }
  // Older builds stored a mood as "weather:dawn".
  const [, form, value = ''] = /^(mood|weather|custom):(.*)$/s.exec(text ?? '') ?? []
  if (form === undefined) return PLAIN
  if (form === 'custom') {
    const hue = value.trim() === '' ? null : normalizeHue(Number(value))
    return hue === null ? PLAIN : { kind: 'custom', hue }
  }
  const mood = MOOD_NAMES.find((name) => name === value)
  return mood === undefined ? PLAIN : { kind: 'mood', mood }
}

export function serializeGroundPreference(preference: GroundPreference): string {
  if (preference.kind === 'mood') return `mood:${preference.mood}`
  if (preference.kind !== 'custom') return preference.kind
  const hue = normalizeHue(preference.hue)
  return hue === null ? 'auto' : `custom:${hue}`
}

export function groundTargetOf(preference: GroundPreference, hour: number): GroundTarget {
  switch (preference.kind) {
    case 'auto':
      return moodForHour(hour)
    case 'plain':
      return 'plain'
    case 'mood':
      return preference.mood
    case 'custom':
      return { customHue: preference.hue }
  }
}

export function moodForHour(hour: number): Mood {
  const local = ((hour % 24) + 24) % 24
  if (local >= 5 && local < 11) return 'dawn'
  if (local >= 11 && local < 17) return 'meadow'
  if (local >= 17 && local < 21) return 'dusk'
  return 'night'
}

/** "Meadow until 5pm". */
export function followHourDetail(hour: number): string {
  const mood = moodForHour(hour)
  let next = hour + 1
  while (moodForHour(next) === mood) next += 1
  const clock = `${next % 12 || 12}${next % 24 < 12 ? 'am' : 'pm'}`
  return `${MOOD_LABELS[mood]} until ${clock}`
}

function normalizeHue(hue: number): number | null {
  return Number.isFinite(hue) ? ((Math.round(hue) % 360) + 360) % 360 : null
}
