import type { ComponentType } from 'react'
import { FendlesRow } from '../fendles/manager/FendlesRow'
import { DeletedNotesRow } from '../notes/deleted/DeletedNotesRow'
import { ArchiveRow } from '../notes/list/ArchiveRow'
import { UnfiledRow } from '../notes/list/UnfiledRow'
import { PrivacyRow } from '../person/PrivacyRow'
import { ReminderHourRow } from '../reminders/ReminderHourRow'
import { RemindersRow } from '../reminders/RemindersRow'
import { SyncRow } from '../sync/SyncRow'
import { appUpdates } from '../updates/appUpdates'
import { TestBuildsRow } from '../updates/TestBuildsRow'
import { BackgroundRow } from './appearance/BackgroundRow'
import { ThemeChoice } from './appearance/ThemeChoice'
import { DeleteAccountRow } from './DeleteAccountRow'
import type { SettingsRowProps } from './rows/SettingsRowProps'
import { SignOutRow } from './SignOutRow'

type SettingsSection = { title: string; rows: ComponentType<SettingsRowProps>[] }

/** What the Settings page holds, in its order. A feature adds its row here once there is a page behind it. */
export const settingsSections: SettingsSection[] = [
  { title: 'Appearance', rows: [ThemeChoice, BackgroundRow] },
  {
    title: 'Your library',
    rows: [FendlesRow, UnfiledRow, ArchiveRow, DeletedNotesRow, SyncRow, PrivacyRow],
  },
  { title: 'Reminders', rows: [RemindersRow, ReminderHourRow] },
  { title: 'Account', rows: [SignOutRow, DeleteAccountRow] },
  ...(appUpdates ? [{ title: 'This app', rows: [TestBuildsRow] }] : []),
]
