import type { ComponentType } from 'react'
import { HomeTiles } from './grid/HomeTiles'
import type { HomeSectionProps } from './HomeSectionProps'
import { LastSave } from './LastSave'
import { RecentNotes } from './RecentNotes'
import { Receipts } from './receipts/Receipts'
import { SharingNews } from './SharingNews'
import { SyncTrouble } from './SyncTrouble'
import { TodayCard } from './today/TodayCard'
import { WhatWaits } from './WhatWaits'

/** From top to bottom. Each section reads its own data, and may show nothing. */
export const homeSections: Record<string, ComponentType<HomeSectionProps>> = {
  lastSave: LastSave,
  syncTrouble: SyncTrouble,
  today: TodayCard,
  sharing: SharingNews,
  whatWaits: WhatWaits,
  receipts: Receipts,
  recentNotes: RecentNotes,
  tiles: HomeTiles,
}
