import { expandSeries, type Series } from './expandSeries'

const MONTH = { from: '2027-02-01T00:00:00.000Z', to: '2027-03-01T00:00:00.000Z' }
const YEAR = { from: '2027-01-01T00:00:00.000Z', to: '2028-01-01T00:00:00.000Z' }

/**
 * Measures how long it takes to find all occurrences in a month and in a year. Measures each twice,
 * because the first time fills the caches. `clock` returns milliseconds.
 */
export function measureRepeatEngine(
  seriesList: readonly Series[],
  clock: () => number,
  viewerZone = 'America/New_York',
) {
  const measure = (stretch: typeof MONTH) => {
    const begin = clock()
    let count = 0
    for (const series of seriesList) {
      const { occurrences } = expandSeries({ series, occurrenceRows: [], ...stretch, viewerZone })
      count += occurrences.length
    }
    return { count, time: clock() - begin }
  }
  const [monthFirst, monthAgain] = [measure(MONTH), measure(MONTH)]
  const [yearFirst, yearAgain] = [measure(YEAR), measure(YEAR)]
  return {
    series: seriesList.length,
    monthFirst: monthFirst.time,
    monthAgain: monthAgain.time,
    yearFirst: yearFirst.time,
    yearAgain: yearAgain.time,
    monthDates: monthFirst.count,
    yearDates: yearFirst.count,
  }
}
