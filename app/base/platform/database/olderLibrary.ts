import type { SqlParams } from '@fendles/client/database/port'
import {
  OLDER_LIBRARY_NAME as name,
  type OlderLibrary,
} from '@fendles/client/library/older/olderLibrary'
import type { Sql } from '@fendles/core/schema/sql'
import { open } from '@op-engineering/op-sqlite'
import { Directory, File, Paths } from 'expo-file-system'
import type { OlderFacts } from '../device-storage/createPhoneFacts'

const folder = new Directory(Paths.document, 'SQLite')
const location = decodeURI(folder.uri.replace('file://', ''))

const isHere = () => new File(folder, name).exists
const openFile = () => open({ name, location, readOnly: true })

export const olderLibrary: OlderLibrary | null = {
  async open() {
    if (!isHere()) return null
    const file = openFile()
    const rowsOf = async <Row>(sql: Sql, params: SqlParams = []) =>
      (await file.execute(sql, [...params])).rows as Row[]
    return {
      getAll: rowsOf,
      get: async <Row>(sql: Sql, params?: SqlParams) => (await rowsOf<Row>(sql, params))[0] ?? null,
      close: () => file.close(),
    }
  },

  addressOf(path) {
    const file = new File(Paths.document, path)
    return file.exists ? file.uri : null
  },

  async remove(paths) {
    const media = paths.map((path) => new File(Paths.document, path))
    // Deletes the database itself last, because only it contains the paths of the pictures and recordings.
    const database = ['-wal', '-shm', ''].map((suffix) => new File(folder, name + suffix))
    for (const file of [...media, ...database]) {
      if (file.exists) file.delete()
    }
  },
}

/**
 * Reads phone facts, such as the chosen theme, from the library of an earlier build.
 * Synchronous, because the first screen already needs the theme.
 */
export const olderFacts: OlderFacts | undefined = {
  read(fact) {
    if (!isHere()) return null
    const file = openFile()
    try {
      const sql = 'SELECT value FROM sync_state WHERE key = ?'
      const value = file.executeSync(sql, [fact]).rows[0]?.value
      return typeof value === 'string' ? value : null
    } finally {
      file.close()
    }
  },
}
