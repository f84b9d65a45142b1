import type { DatabaseSync } from 'node:sqlite'
import type { AccountId } from '@fendles/core/ids/recordId'
import type { NotificationTarget } from '@fendles/core/wire/notificationTargets'

export type NotificationTargets = ReturnType<typeof createNotificationTargets>

/**
 * The devices that take notifications. A target goes with its session, however that ends: whoever
 * signs in next on the phone must not read what the last person has to do.
 */
export function createNotificationTargets(db: DatabaseSync) {
  db.exec(`CREATE TABLE IF NOT EXISTS notification_targets (
    session_id TEXT PRIMARY KEY REFERENCES sessions (secret_hash) ON DELETE CASCADE,
    push_token TEXT NOT NULL UNIQUE, install_id TEXT NOT NULL, label TEXT NOT NULL
  ) STRICT`)
  // A phone that was signed out offline has a session left, but only one person uses it.
  const keep = db.prepare('INSERT OR REPLACE INTO notification_targets VALUES (?, ?, ?, ?)')
  const list = db.prepare(`SELECT push_token AS pushToken, label FROM notification_targets
    JOIN sessions ON secret_hash = session_id WHERE user_id = ?`)

  return {
    keep(sessionId: string, { expoPushToken, installId, label }: NotificationTarget): void {
      keep.run(sessionId, expoPushToken, installId, label)
    },
    ofPerson: (userId: AccountId) => list.all(userId) as { pushToken: string; label: string }[],
  }
}
