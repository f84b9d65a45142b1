import { expect, test } from 'vitest'
import { outsideServices } from './outsideServices'

const model = (url: string) => ({ url, key: '', model: '' })

test('lists every service that isn’t on the server’s own machine', () => {
  const services = outsideServices({
    ai: model('https://models.example/v1'),
    embeddings: model('http://localhost:8000/v1'),
    transcriber: model('http://[::1]:8000/v1'),
    places: 'https://places.example/search?q={q}',
  })
  expect(services).toEqual([
    { work: 'ai', host: 'models.example' },
    { work: 'places', host: 'places.example' },
  ])
})
