import { ListGroup, Row } from '@fendles/design'
import { useRouter } from 'expo-router'

type Props = { names: string[]; pathname: string }

/** Leads to a screen in each of its states. */
export function SampleLinks({ names, pathname }: Props) {
  const router = useRouter()
  return (
    <ListGroup>
      {names.map((sample) => (
        <Row
          key={sample}
          title={sample}
          chevron
          last={sample === names.at(-1)}
          onPress={() => router.push({ pathname, params: { sample } })}
        />
      ))}
    </ListGroup>
  )
}
