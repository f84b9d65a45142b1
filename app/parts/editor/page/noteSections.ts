import type {
  PageSection,
  SectionTag,
  ShownSection,
} from '@fendles/core/editor-messages/pageSections'
import { fileTiles } from './fileTiles'
import { element, sectionButton } from './sectionElements'

type OnPress = (sectionId: string, key: string) => void

/** The sections above or below a note's text. */
export function noteSections(onPress: OnPress) {
  const dom = document.createElement('div')
  dom.className = 'sections'
  let drawnJson = ''
  return {
    dom,
    show(sections: ShownSection[]): void {
      const next = JSON.stringify(sections)
      if (next === drawnJson) return
      const isOpening = drawnJson === ''
      drawnJson = next
      const before = new Set(buttonsIn(dom).map(({ dataset }) => dataset.key))
      const focused = dom.querySelector<HTMLElement>('[data-key]:focus')
      dom.replaceChildren(
        ...sections.map(({ id, section }) => {
          const drawn = drawSection(section, (key) => onPress(id, key))
          drawn.dataset.section = id
          return drawn
        }),
      )
      const added = buttonsIn(dom).filter(({ dataset }) => !before.has(dataset.key))
      if (!isOpening) added.forEach(arrive)
      if (focused) findAgain(focused, buttonsIn(dom))?.focus()
    },
  }
}

function buttonsIn(dom: HTMLElement): HTMLElement[] {
  return [...dom.querySelectorAll<HTMLElement>('[data-key]')]
}

/** Several sections can have the same buttons, such as "Discard", so this prefers the one in the same section. */
function findAgain(old: HTMLElement, buttons: readonly HTMLElement[]): HTMLElement | undefined {
  const same = buttons.filter(({ dataset }) => dataset.key === old.dataset.key)
  return same.find((button) => sectionOf(button) === sectionOf(old)) ?? same[0]
}

const sectionOf = (button: HTMLElement) =>
  button.closest<HTMLElement>('[data-section]')?.dataset.section

function arrive(button: HTMLElement, index: number): void {
  button.classList.add('arriving')
  button.style.animationDelay = `${index * 40}ms`
}

function drawSection(section: PageSection, onPress: (key: string) => void): HTMLElement {
  if (section.kind === 'text') return element('p', section.tone ?? '', section.text)
  if (section.kind === 'tags') {
    const row = element('div', 'tags')
    row.role = 'group'
    row.ariaLabel = section.label
    row.append(...section.tags.map((tag) => drawTag(tag, onPress)))
    return row
  }
  if (section.kind === 'files') return fileTiles(section.files, onPress)
  const row = element('div', 'actions')
  const buttons = element('div', 'buttons')
  buttons.append(...section.buttons.map(({ key, text }) => button(key, text, onPress)))
  row.append(element('p', '', section.text), buttons)
  return row
}

function drawTag(tag: SectionTag, onPress: (key: string) => void): HTMLElement {
  const className = ['tag', tag.tone, tag.sign, tag.text === '' && 'bare'].filter(Boolean).join(' ')
  const pill = tag.isButton ? button(tag.id, tag.text, onPress) : element('span', '', tag.text)
  pill.className = className
  pill.ariaLabel = tag.label
  if (tag.color) pill.style.setProperty('--square', tag.color)
  pill.classList.toggle('coloured', tag.color !== undefined)
  return pill
}

function button(key: string, text: string, onPress: (key: string) => void): HTMLButtonElement {
  const made = sectionButton(key, '', text)
  made.addEventListener('click', () => onPress(key))
  return made
}
