import { useActiveTimezone } from '@fendles/app/base/dates/useActiveTimezone'
import { useNow } from '@fendles/app/base/dates/useNow'
import { shiftDay, startOfDay } from '@fendles/core/dates/dayKeys'
import { dayValueWording } from '@fendles/core/dates/dayWording'
import { dayKeyInZone } from '@fendles/core/dates/zones'
import { Row } from '@fendles/design'
import { showChoiceMenu } from '@fendles/design/menus/showChoiceMenu'

type Props = {
  title: string
  /** A timestamp. Undefined means any day. */
  value: string | undefined
  onChange(value: string | undefined): void
  last?: boolean
}

export function DayFilterRow({ title, value, onChange, last }: Props) {
  const zone = useActiveTimezone()
  const today = dayKeyInZone(useNow([], { midnightIn: zone }), zone)
  function choose(): void {
    const days = DAYS_BACK.map((back) => shiftDay(today, -back))
    const options = ['Any day', ...days.map((day) => dayWordingOf(day, today)), 'Cancel']
    showChoiceMenu({ title, options, cancelButtonIndex: options.length - 1 }, (index) => {
      if (index === 0) onChange(undefined)
      const day = index && days[index - 1]
      if (day) onChange(new Date(startOfDay(day, zone)).toISOString())
    })
  }
  return (
    <Row
      title={title}
      trailing={value ? dayWordingOf(dayKeyInZone(value, zone), today) : 'Any day'}
      chevron
      last={last}
      onPress={choose}
    />
  )
}

const DAYS_BACK = [0, 7, 30, 90, 365]

function dayWordingOf(key: string, todayKey: string): string {
  return key === todayKey ? 'Today' : dayValueWording({ key, time: null }, todayKey)
}
