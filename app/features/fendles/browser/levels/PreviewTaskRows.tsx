import { openTask } from '@fendles/app/base/frame/navigation/openTask'
import type { ThingId } from '@fendles/core/ids/recordId'
import { kindGlyphs } from '@fendles/design/glyphs/kindGlyphs'
import { PanelRow } from './PanelRow'
import type { PanelPaint } from './panelPaint'

type Props = { tasks: readonly { id: ThingId; text: string }[]; paint: PanelPaint }

export function PreviewTaskRows({ tasks, paint }: Props) {
  return tasks.map(({ id, text }) => (
    <PanelRow
      key={id}
      glyph={kindGlyphs.task}
      title={text}
      label={text}
      paint={paint}
      onPress={() => openTask({ id })}
      testID={`preview-task-${id}`}
    />
  ))
}
