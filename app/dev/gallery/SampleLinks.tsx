import { ListGroup, Row } from '@fendles/design'
import { openPage } from '../../base/frame/navigation/openPage'

type Props = { names: string[]; pathname: string }

export function SampleLinks({ names, pathname }: Props) {
  return (
    <ListGroup>
      {names.map((sample) => (
        <Row
          key={sample}
          title={sample}
          chevron
          last={sample === names.at(-1)}
          onPress={() => openPage({ pathname, params: { sample } })}
        />
      ))}
    </ListGroup>
  )
}
