import { phoneCalendar } from '../base/platform/phoneCalendar'
import { FendlesRow } from '../features/fendles/manager/FendlesRow'
import { LibrarianRow } from '../features/librarian/LibrarianRow'
import { DeletedNotesRow } from '../features/notes/deleted/DeletedNotesRow'
import { ArchiveRow } from '../features/notes/list/ArchiveRow'
import { UnfiledRow } from '../features/notes/list/UnfiledRow'
import { ConnectionsRow } from '../features/phone-calendar/ConnectionsRow'
import { RereadRecipesRow } from '../features/recipes/reading/RereadRecipesRow'
import { ReminderHourRow } from '../features/reminders/ReminderHourRow'
import { RemindersRow } from '../features/reminders/RemindersRow'
import { BackgroundRow } from '../features/settings/appearance/BackgroundRow'
import { ThemeChoice } from '../features/settings/appearance/ThemeChoice'
import { DeleteAccountRow } from '../features/settings/DeleteAccountRow'
import { PrivacyRow } from '../features/settings/privacy/PrivacyRow'
import type { SettingsSection } from '../features/settings/SettingsScreen'
import { SignOutRow } from '../features/settings/SignOutRow'
import { SharingRow } from '../features/sharing/SharingRow'
import { SyncRow } from '../features/sync/SyncRow'
import { appUpdates } from '../features/updates/appUpdates'
import { TestBuildsRow } from '../features/updates/TestBuildsRow'

/** What the Settings page holds, in its order. A feature adds its row here once there is a page behind it. */
export const settingsSections: SettingsSection[] = [
  { title: 'Appearance', rows: [ThemeChoice, BackgroundRow] },
  {
    title: 'Your library',
    rows: [
      FendlesRow,
      SharingRow,
      LibrarianRow,
      UnfiledRow,
      ArchiveRow,
      DeletedNotesRow,
      SyncRow,
      ...(phoneCalendar ? [ConnectionsRow] : []),
      PrivacyRow,
    ],
  },
  { title: 'Recipe details', rows: [RereadRecipesRow] },
  { title: 'Reminders', rows: [RemindersRow, ReminderHourRow] },
  { title: 'Account', rows: [SignOutRow, DeleteAccountRow] },
  ...(appUpdates ? [{ title: 'This app', rows: [TestBuildsRow] }] : []),
]
