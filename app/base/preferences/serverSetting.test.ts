import { expect, test } from 'vitest'
import { serverSetting } from './serverSetting'

test('changes reach the server one by one, and only accepted ones are kept', async () => {
  const events: string[] = []
  const set = serverSetting({
    async send(on) {
      events.push(`send ${on}`)
      await new Promise((done) => setTimeout(done, 1))
      if (events.length === 1) throw new Error('offline')
      events.push(`accepted ${on}`)
    },
    async keep(value) {
      events.push(`keep ${value}`)
    },
  })

  const [first, second, third] = [set(true), set(false), set(true)]
  await expect(first).rejects.toThrow('offline')
  await Promise.all([second, third])
  expect(events).toEqual([
    'send true',
    'send false',
    'accepted false',
    'keep 0',
    'send true',
    'accepted true',
    'keep 1',
  ])
})
