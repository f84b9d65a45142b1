import type { ComponentType } from 'react'
import type { HomeSectionProps } from './HomeSectionProps'
import { LastSave } from './LastSave'
import { RecentNotes } from './RecentNotes'

/** What Home shows, from top to bottom. Each section reads for itself, and may show nothing. */
export const homeSections: Record<string, ComponentType<HomeSectionProps>> = {
  lastSave: LastSave,
  recentNotes: RecentNotes,
}
