import { dayValueWording, spokenDayWording } from '@fendles/core/dates/dayWording'

type Title = { date: string; month: string }

/**
 * "Tuesday 10" and "March", or "Tue 10" and "Mar" if there is little room. The year is added if it isn't the current
 * one.
 */
export function dayTitle(day: string, todayKey: string, { short }: { short: boolean }): Title {
  const words = spokenDayWording(day, todayKey) ?? ''
  const shortWords = dayValueWording({ key: day, time: null }, todayKey)
  const [weekday, number, ...month] = words.split(' ')
  const [shortWeekday, , ...shortMonth] = shortWords.split(' ')
  const hasYear = month.length > 1
  return {
    date: `${short ? shortWeekday : weekday} ${number}`,
    month: (short || hasYear ? shortMonth : month).join(' '),
  }
}

export function spokenDayTitle(day: string, todayKey: string): string {
  const title = spokenDayWording(day, todayKey) ?? day
  return day === todayKey ? `${title}, today` : title
}
