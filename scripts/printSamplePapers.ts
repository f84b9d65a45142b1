/*
 * Turns HTML held in this script into A4 PDF files on disk. Each entry of `papers` is joined with
 * the shared style, loaded into one Chromium page and printed, and its key becomes both the
 * document title and the file name. The entries go through that single page one after another, so
 * a paper has to be printed before the next one replaces it. The folder in `FILES` must exist
 * already, since writing a file doesn't create it, and a PDF of the same name is overwritten.
 */
import { writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { launchChromium } from './chromium'

// Prints the PDF files of the sample library.

const FILES = join(import.meta.dirname, '../server/sample/files')

/**
 * Goes in front of every paper, so a change here alters all the PDFs. `td + td` matches a cell
 * that follows another one, which sets prices and times flush right while the first column stays
 * left. An element of class `new` starts a fresh page in print.
 */
const STYLE = `<style>
  body { font: 11pt / 1.5 'DejaVu Sans'; color: #222 }
  h1 { font-size: 22pt; line-height: 1.2 } h2 { font-size: 13pt; margin-top: 1.6em }
  table { width: 100%; border-collapse: collapse } td { padding: 6pt 0; border-bottom: 1px solid #ccc }
  td + td { text-align: right } .new { break-before: page } small { color: #777 }
</style>`

/**
 * The keys must be usable as file names, without `.pdf`. The values go into the page as HTML
 * without escaping, so a literal `<` or `&` in a text needs its entity. In `three-stews` the
 * second and third `h1` carry `new`, so each of those recipes begins on a page of its own.
 */
const papers: Record<string, string> = {
  'dishwasher-manual': `
    <small>Norrbo</small><h1>Dishwasher Tyst 45</h1><p>Model T45-S. Please keep this booklet where you will find it.</p>
    <h2>Before the first wash</h2>
    <ol><li>Fill the container in the floor with salt. It takes a kilo, and it takes it only once without complaint.</li>
    <li>Pour in rinse aid up to the line.</li><li>Run the programme “Long” with nothing inside.</li></ol>
    <h2>Programmes</h2>
    <table><tr><td>Short, for glasses</td><td>32 min</td></tr><tr><td>Every day</td><td>1 h 25 min</td></tr>
    <tr><td>Long, for pots</td><td>2 h 40 min</td></tr><tr><td>Night, hardly to be heard</td><td>4 h 10 min</td></tr></table>
    <h2 class="new">When something is wrong</h2>
    <p><b>Two blinks:</b> The tap is closed. It is the small one behind the waste bin.</p>
    <p><b>Three blinks:</b> The filter is full. Turn it to the left, lift it out, hold it under water, and don’t look too closely.</p>
    <p><b>Four blinks:</b> Water stands in the floor. Switch the machine off and call us between eight and four.</p>
    <h2>Care</h2><p>Wipe the seal of the door once a month. Leave the door open a hand’s breadth when you travel.</p>`,
  'insurance-offer': `
    <small>Västkustens Ömsesidiga</small><h1>Home insurance: our offer</h1><p>For Nora and Elias Lindholm. It holds for thirty days.</p>
    <table><tr><td>A year</td><td>2 910 kr</td></tr><tr><td>Your share of each damage</td><td>1 500 kr</td></tr>
    <tr><td>Bicycles, each up to</td><td>25 000 kr</td></tr><tr><td>Shed on the allotment</td><td>included</td></tr>
    <tr><td>Water damage</td><td>included</td></tr><tr><td>Recordings, sheet music, sourdough</td><td>not included</td></tr></table>
    <h2>How to change</h2><p>Sign this page and send it back. We cancel the old insurance for you, and you are never without one.</p>`,
  'three-stews': `
    <small>The Slow Spoon</small><h1>Potato and leek stew</h1><p>Serves 4 · Takes 40 minutes</p>
    <h2>Ingredients</h2><p>3 leeks<br>600 g potatoes<br>6 dl vegetable stock<br>2 tbsp butter<br>1 dl cream</p>
    <h2>Method</h2><ol><li>Slice the leeks and soften them in the butter for 10 minutes.</li>
    <li>Add the potatoes and the stock and boil them for 20 minutes.</li><li>Mash a few of the potatoes and stir in the cream.</li></ol>
    <h1 class="new">Green pea stew</h1><p>Serves 4 · Takes 15 minutes</p>
    <h2>Ingredients</h2><p>500 g frozen peas<br>1 onion, chopped<br>3 dl vegetable stock<br>1 handful of mint</p>
    <h2>Method</h2><ol><li>Fry the onion for 5 minutes.</li><li>Add the peas and the stock, and boil it up once.</li>
    <li>Stir in the mint.</li></ol>
    <h1 class="new">Roasted carrot stew</h1><p>Serves 6 · Takes 1 hour</p>
    <h2>Ingredients</h2><p>1 kg carrots<br>2 red onions<br>3 tbsp olive oil<br>5 dl vegetable stock<br>1 orange, juiced</p>
    <h2>Method</h2><ol><li>Roast carrots and onions with the oil for 40 minutes at 200 °C.</li>
    <li>Simmer them with the stock and the juice of the orange for 10 minutes.</li></ol>`,
  'train-tickets': `
    <small>Linha do Tejo</small><h1>4 tickets</h1><p>Two adults, two children. Seats face each other, on the side of the sea.</p>
    <table><tr><td>Lisboa, Cais do Sodré</td><td>10:12</td></tr><tr><td>Carcavelos, beach</td><td>10:38</td></tr>
    <tr><td>Carriage 3</td><td>Seats 21, 22, 23, 24</td></tr><tr><td>Together</td><td>€9.20</td></tr></table>
    <p>Show this page on paper or on your telephone. Back with any train of the same day. Buckets and spades travel free.</p>`,
}

const browser = await launchChromium()
const page = await browser.newPage()
for (const [name, paper] of Object.entries(papers)) {
  // Replaces the whole document, so the style has to be sent again with each paper.
  await page.setContent(`<title>${name}</title>${STYLE}${paper}`)
  // A4 is 210 by 297 mm, so these margins leave 166 by 253 mm for the text.
  const margin = { top: '22mm', bottom: '22mm', left: '22mm', right: '22mm' }
  writeFileSync(join(FILES, `${name}.pdf`), await page.pdf({ format: 'A4', margin }))
}
// Chromium is a process of its own, and left open it can keep the script from ending.
await browser.close()
