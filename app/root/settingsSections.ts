import { DEV_PAGES } from '../base/config/buildConfig'
import { phoneCalendar } from '../base/platform/phone-calendar/phoneCalendar'
import { GalleryRow } from '../dev/GalleryRow'
import { FendlesSettingsRow } from '../features/fendles/manager/FendlesSettingsRow'
import { ImportRow } from '../features/import/ImportRow'
import { LibrarianRow } from '../features/librarian/LibrarianRow'
import { RecentlyDeletedRow } from '../features/notes/deleted/RecentlyDeletedRow'
import { ArchiveRow } from '../features/notes/list/ArchiveRow'
import { UnfiledRow } from '../features/notes/list/UnfiledRow'
import { OlderNotesRow } from '../features/older-notes/OlderNotesRow'
import { ConnectionsRow } from '../features/phone-calendar/ConnectionsRow'
import { RereadRecipesRow } from '../features/recipes/reading/RereadRecipesRow'
import { ReminderHourRow } from '../features/reminders/ReminderHourRow'
import { RemindersRow } from '../features/reminders/RemindersRow'
import { AboutRow } from '../features/settings/about/AboutRow'
import { BackgroundRow } from '../features/settings/appearance/BackgroundRow'
import { ThemeChoice } from '../features/settings/appearance/ThemeChoice'
import { DeleteAccountRow } from '../features/settings/DeleteAccountRow'
import { ExportRow } from '../features/settings/export/ExportRow'
import { PrivacyRow } from '../features/settings/privacy/PrivacyRow'
import type { SettingsSection } from '../features/settings/SettingsScreen'
import { SignOutRow } from '../features/settings/SignOutRow'
import { SharingRow } from '../features/sharing/SharingRow'
import { SyncRow } from '../features/sync/SyncRow'
import { appUpdates } from '../features/updates/appUpdates'
import { TestBuildsRow } from '../features/updates/TestBuildsRow'

/** To add a feature's settings, add its row here. */
export const settingsSections: SettingsSection[] = [
  { title: 'Appearance', rows: [ThemeChoice, BackgroundRow] },
  { title: 'Reminders', rows: [RemindersRow, ReminderHourRow] },
  { title: 'Your library', rows: [FendlesSettingsRow, UnfiledRow, ArchiveRow, RecentlyDeletedRow] },
  { title: 'Keeping it in order', rows: [LibrarianRow, RereadRecipesRow, OlderNotesRow] },
  {
    title: 'Sync and sharing',
    rows: [SyncRow, ...(phoneCalendar ? [ConnectionsRow] : []), SharingRow],
  },
  { title: 'Export and import', rows: [ExportRow, ImportRow] },
  { title: 'Account', rows: [PrivacyRow, SignOutRow, DeleteAccountRow] },
  { title: 'This app', rows: [AboutRow, ...(appUpdates ? [TestBuildsRow] : [])] },
  ...(DEV_PAGES ? [{ title: 'Developers', rows: [GalleryRow] }] : []),
]
