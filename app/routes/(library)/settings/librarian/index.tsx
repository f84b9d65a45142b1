import { LibrarianScreen } from '@fendles/app/features/librarian/LibrarianScreen'
import { useLocalSearchParams } from 'expo-router'

export default function LibrarianRoute() {
  const { show } = useLocalSearchParams<{ show?: string }>()
  return <LibrarianScreen opensChanges={show === 'changes'} />
}
