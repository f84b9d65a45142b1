import { openDatabaseFile } from '@fendles/client/database/openDatabaseFile'
import { V2Text } from '@fendles/design'
import { useV2Theme } from '@fendles/design/theme/useV2Theme'
import { useEffect, useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { databasePlatform } from '../platform/libraryDatabase'

/** Opens a library that belongs to nobody, to see that this phone or browser can. */
export function LibraryPage() {
  const { color } = useV2Theme()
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
      <V2Text style="headline" color={color.ink}>
        {state}
      </V2Text>
    </View>
  )
}

const styles = StyleSheet.create({
  page: { flex: 1, alignItems: 'center', justifyContent: 'center' },
})
