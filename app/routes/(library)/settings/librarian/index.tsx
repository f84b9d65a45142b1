import { useLocalSearchParams } from 'expo-router'
import { LibrarianScreen } from '../../../../features/librarian/LibrarianScreen'

export default function LibrarianRoute() {
  const { show } = useLocalSearchParams<{ show?: string }>()
  return <LibrarianScreen opensChanges={show === 'changes'} />
}
