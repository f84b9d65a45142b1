import { expect, test } from 'vitest'
import { zipFiles } from './zipFiles'

test('stores files with the person’s local time', async () => {
  const file = { name: 'a.md', changedAt: new Date('2026-03-02T20:12:00Z'), read: () => [] }
  const { value = new Uint8Array() } = await zipFiles([file], 'Asia/Tokyo').next()
  const header = Buffer.from(value)
  const [time, day] = [header.readUInt16LE(10), header.readUInt16LE(12)]
  expect([day & 31, time >> 11, (time >> 5) & 63]).toEqual([3, 5, 12])
})
