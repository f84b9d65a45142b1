import { Sql } from '@fendles/core/schema/sql'
import type { NotificationTarget } from '@fendles/core/wire/notificationTargets'
import type { Database } from '../storage/database'

export type NotificationTargets = ReturnType<typeof createNotificationTargets>

/**
 * The devices that are registered for notifications, although the server doesn't send any yet. A device is removed when
 * its session ends, so that the next person to sign in on it doesn't see the previous person's tasks.
 */
export function createNotificationTargets(db: Database) {
  db.exec(Sql`CREATE TABLE IF NOT EXISTS notification_targets (
    session_id TEXT PRIMARY KEY REFERENCES sessions (secret_hash) ON DELETE CASCADE,
    push_token TEXT NOT NULL UNIQUE, install_id TEXT NOT NULL, label TEXT NOT NULL
  ) STRICT`)
  // A phone that was signed out offline may still be registered with its old session. This replaces that row.
  const save = db.prepare(Sql`INSERT OR REPLACE INTO notification_targets VALUES (?, ?, ?, ?)`)

  return {
    save(sessionId: string, { expoPushToken, installId, label }: NotificationTarget): void {
      save.run(sessionId, expoPushToken, installId, label)
    },
  }
}
