import type { ComponentType } from 'react'
import { HomeTiles } from './grid/HomeTiles'
import type { HomeSectionProps } from './HomeSectionProps'
import { LastSave } from './LastSave'
import { RecentNotes } from './RecentNotes'
import { FilingReceipts } from './receipts/FilingReceipts'
import { SyncTrouble } from './SyncTrouble'
import { TodayCard } from './today/TodayCard'

/** What Home shows, from top to bottom. Each section reads for itself, and may show nothing. */
export const homeSections: Record<string, ComponentType<HomeSectionProps>> = {
  lastSave: LastSave,
  filingReceipts: FilingReceipts,
  syncTrouble: SyncTrouble,
  today: TodayCard,
  recentNotes: RecentNotes,
  tiles: HomeTiles,
}
