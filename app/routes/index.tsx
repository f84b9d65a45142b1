import { Schema } from '@powersync/common'
import { useEffect, useState } from 'react'
import { Text, View } from 'react-native'
import { openLibraryDatabase } from '../platform/libraryDatabase'

export default function FirstPage() {
  const [state, setState] = useState('Opening your library')
  useEffect(() => {
    const db = openLibraryDatabase('fendles-first.db', new Schema({}))
    db.get<{ version: string }>('SELECT sqlite_version() AS version').then(
      () => setState('Your library is ready'),
      (error: Error) => setState(error.message),
    )
    return () => void db.close()
  }, [])
  return (
    <View style={{ flex: 1, alignItems: 'center', justifyContent: 'center' }}>
      <Text>{state}</Text>
    </View>
  )
}
