import { openDatabaseFile } from '@fendles/client/database/openDatabaseFile'
import { AppText } from '@fendles/design'
import { useEffect, useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { databasePlatform } from '../platform/libraryDatabase'

/** Opens a library that belongs to nobody, to see that this phone or browser can. */
export function LibraryPage() {
  const [state, setState] = useState('Opening your library')
  useEffect(() => {
    const opening = openDatabaseFile(databasePlatform, { userId: 'nobody' })
    opening.then(
      () => setState('Your library is ready'),
      (error: Error) => setState(error.message),
    )
    return () => {
      void opening.then(
        (db) => db.close(),
        () => {},
      )
    }
  }, [])
  return (
    <View style={styles.page}>
      <AppText type="headline">{state}</AppText>
    </View>
  )
}

const styles = StyleSheet.create({
  page: { flex: 1, alignItems: 'center', justifyContent: 'center' },
})
