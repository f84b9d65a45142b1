import { z } from 'zod'

export const musicProviderSchema = z.enum(['spotify', 'apple_music', 'youtube_music'])

type MusicProvider = z.infer<typeof musicProviderSchema>

export const DEFAULT_MUSIC_PROVIDER: MusicProvider = 'spotify'

const labels: Record<MusicProvider, string> = {
  spotify: 'Spotify',
  apple_music: 'Apple Music',
  youtube_music: 'YouTube',
}

export const MUSIC_PROVIDER_OPTIONS = musicProviderSchema.options.map((provider) => ({
  key: provider,
  value: provider,
  label: labels[provider],
}))
