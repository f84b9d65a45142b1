import { openNewShape } from '@fendles/app/base/frame/navigation/openNewShape'
import { SettingsJobRow } from '@fendles/app/parts/settings/rows/SettingsJobRow'
import type { SettingsRowProps } from '@fendles/app/parts/settings/rows/SettingsRowProps'
import { startWithCapital } from '@fendles/core/values/startWithCapital'
import { ProgressBar } from '@fendles/design/lists/ProgressBar'
import type { ComponentProps } from 'react'
import type { WorkRow } from './workRow'

type Props = SettingsRowProps & {
  title: string
  /** The label of the button that starts the run. */
  label: string
  row: WorkRow
  onStart(): void
}

export function WorkRowView({ title, row: { detail, action }, last, ...start }: Props) {
  const fraction = action.kind === 'working' ? action.fraction : null
  return (
    <>
      <SettingsJobRow
        title={title}
        detail={startWithCapital(detail)}
        action={jobAction(action, start)}
        last={last}
      />
      {fraction !== null && <ProgressBar fraction={fraction} />}
    </>
  )
}

function jobAction(
  action: WorkRow['action'],
  { label, onStart }: Pick<Props, 'label' | 'onStart'>,
): ComponentProps<typeof SettingsJobRow>['action'] {
  switch (action.kind) {
    case 'working':
      return { kind: 'working', label: 'Working' }
    case 'start':
      return { kind: 'rest', label, disabled: action.disabled, onPress: onStart }
    case 'open':
      return {
        kind: 'rest',
        label: action.label,
        onPress: () => openNewShape(action.changeSetId),
      }
  }
}
