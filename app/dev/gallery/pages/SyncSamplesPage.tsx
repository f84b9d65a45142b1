import { ListGroup, Row } from '@fendles/design'
import { useRouter } from 'expo-router'
import { syncSamples } from '../../SyncPage'

export function SyncSamplesPage() {
  const router = useRouter()
  const names = Object.keys(syncSamples)
  return (
    <ListGroup>
      {names.map((sample) => (
        <Row
          key={sample}
          title={sample}
          chevron
          last={sample === names.at(-1)}
          onPress={() => router.push({ pathname: '/dev/sync', params: { sample } })}
        />
      ))}
    </ListGroup>
  )
}
