import { afterAll, beforeAll, test } from 'vitest'
import { startTestSite, type TestSite } from '../../server/links/testSite'
import { useDevices } from './openDevice'
import { visit } from './visit'

let site: TestSite
beforeAll(async () => {
  site = await startTestSite()
})
afterAll(() => site.stop())
const { openHome, saveNote } = useDevices(() => ({ ownSites: [site.origin] }))

const PICTURE = Buffer.from('R0lGODlhAwACAIAAAP8AAAAAACwAAAAAAwACAAACAoRfADs=', 'base64')

test('turns a saved link to a shop into a product, and lists it on all open devices', async () => {
  site.pages.set('/kettle.gif', (response) =>
    response.setHeader('content-type', 'image/gif').end(PICTURE),
  )
  site.pages.set(
    '/kettle',
    `<title>Kettle</title><meta property="og:image" content="/kettle.gif">
    <meta property="og:site_name" content="Hearth"><script type="application/ld+json">
    {"@type": "Product", "name": "Kettle", "offers": {"price": "45.00", "priceCurrency": "GBP"}}
    </script>`,
  )
  const devices = [await openHome('ana', 'allowed'), await openHome('ana', 'allowed')]
  for (const device of devices) {
    await visit(device, '/library/products')
    await device.getByTestId('no-things').waitFor()
  }
  await saveNote('ana', `${site.origin}/kettle`)
  for (const device of devices) {
    const kettle = device.getByTestId(/^thing-row-/).filter({ hasText: 'Kettle' })
    await kettle.getByText('£45').waitFor()
    await kettle.locator('img').waitFor()
  }
  const [device] = devices
  await device?.getByText('Kettle').tap()
  await device?.getByTestId('thing-page').getByText('at Hearth').waitFor()
  await device?.getByTestId('thing-page').getByText('Buy', { exact: true }).waitFor()
})
