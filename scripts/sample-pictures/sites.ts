import { type Drawing, gradient, many, pick } from './drawing'

// Preview pictures of websites, in a frame of 960 by 540, and their icons, in a frame of 128 by 128.

export const siteCommonGround: Drawing = (chance) => `
  <rect width="960" height="540" fill="#f1e9d8"/>
  ${many(5, (n) => `<path d="M0,${300 + n * 52} q240,${chance(-70, 40)} 480,0 t480,0 V540 H0Z" fill="${['#a9bf8c', '#8aa874', '#6d8f60', '#53764d', '#3b5a3c'][n]}"/>`)}
  <path d="M420,540 Q500,430 440,360 T520,296" fill="none" stroke="#f1e9d8" stroke-width="20"/>
  ${many(7, (n) => {
    const [x, y] = [150 + n * 112, chance(270, 320)]
    return `<path d="M${x},${y} v-54" stroke="#5b4632" stroke-width="8"/><circle cx="${x}" cy="${y - 74}" r="${chance(26, 40)}" fill="${pick(chance, ['#c8553d', '#e0a030', '#53764d'])}"/>`
  })}`

export const siteLotAndLeaf: Drawing = (chance) => `
  <rect width="960" height="540" fill="#274c3a"/>
  ${many(6, (row) =>
    many(12, (n) => {
      const [x, y] = [40 + n * 80, 80 + row * 84]
      const fill = ['#7fb069', '#d36135', '#e6aa68', '#a4c3a2', '#c94f7c', '#7fb069'][row]
      return `<path d="M${x},${y + 20} q-26,-22 0,-52 q26,30 0,52z" fill="${fill}" transform="rotate(${chance(-24, 24)} ${x} ${y})"/>`
    }),
  )}`

export const sitePuddleAtlas: Drawing = (chance) => `
  ${gradient('pavement', ['#8a8f94', '#6d7379'])}
  <rect width="960" height="540" fill="url(#pavement)"/>
  ${many(13, (n) => `<path d="M${n * 80},0 V540 M0,${n * 80} H960" stroke="#5d6368" stroke-width="4"/>`)}
  ${many(5, (n) => {
    const [x, y, r] = [120 + n * 180, chance(140, 420), chance(60, 110)]
    return `<ellipse cx="${x}" cy="${y}" rx="${r * 1.4}" ry="${r * 0.72}" fill="#9cc9e3"/><ellipse cx="${x + 16}" cy="${y - 8}" rx="${r * 0.8}" ry="${r * 0.34}" fill="#d9eef7"/>
      <ellipse cx="${x}" cy="${y}" rx="${r * 1.12}" ry="${r * 0.56}" fill="none" stroke="#fff" stroke-width="3" opacity=".7"/>`
  })}
  <g fill="#e8b62c"><path d="M470,250 h40 v70 h44 q14,26 -8,28 h-76z M540,180 h38 v66 h42 q14,24 -8,26 h-72z"/></g>`

export const siteBenchRegister: Drawing = () => `
  <rect width="960" height="540" fill="#f4d9a6"/><rect y="400" width="960" height="140" fill="#c98d57"/>
  ${many(3, (n) => `<rect x="140" y="${214 + n * 40}" width="680" height="26" rx="5" fill="#7b3f2a"/>`)}
  <rect x="120" y="346" width="720" height="30" rx="6" fill="#8f4b33"/><path d="M190,376 V470 M770,376 V470 M190,220 V346 M770,220 V346" stroke="#2d2a2a" stroke-width="18"/>
  <circle cx="800" cy="104" r="56" fill="#e2603c"/>`

export const siteSlowCarriages: Drawing = (chance) => `
  ${gradient('night', ['#1d2547', '#3d3f70', '#a05c7b'])}
  <rect width="960" height="540" fill="url(#night)"/>
  ${many(70, () => `<circle cx="${chance(0, 960)}" cy="${chance(0, 260)}" r="${chance(0.8, 2.4)}" fill="#f6e7c8"/>`)}
  <path d="M0,360 L160,250 L300,340 L470,210 L640,350 L800,262 L960,350 V540 H0Z" fill="#151a33"/>
  ${many(4, (n) => `<rect x="${-40 + n * 262}" y="376" width="250" height="78" rx="12" fill="#274a6d"/>${many(5, (w) => `<rect x="${-18 + n * 262 + w * 44}" y="394" width="30" height="26" rx="4" fill="${(n + w) % 3 ? '#ffd57a' : '#31577c'}"/>`)}`)}
  <path d="M0,462 H960" stroke="#0c1022" stroke-width="10"/>`

function icon(ground: string, shapes: string): Drawing {
  return () => `<rect width="128" height="128" fill="${ground}"/>${shapes}`
}

export const iconGround = icon(
  '#53764d',
  '<path d="M0,80 q32,-26 64,0 t64,0 V128 H0Z" fill="#f1e9d8"/><circle cx="64" cy="42" r="18" fill="#e0a030"/>',
)
export const iconLeaf = icon(
  '#f1ead6',
  '<path d="M28,100 Q20,34 100,26 Q104,100 40,94 M28,106 L76,54" fill="#4c8a4f" stroke="#274c3a" stroke-width="6"/>',
)
export const iconDrop = icon(
  '#2c6e9b',
  '<path d="M64,18 Q104,70 88,92 Q64,122 40,92 Q24,70 64,18Z" fill="#e4f3fa"/>',
)
export const iconBench = icon(
  '#f4d9a6',
  '<path d="M18,44 H110 M18,62 H110 M14,82 H114 M30,82 V108 M98,82 V108" stroke="#7b3f2a" stroke-width="11"/>',
)
export const iconTrain = icon(
  '#1d2547',
  '<rect x="34" y="22" width="60" height="70" rx="14" fill="#ffd57a"/><rect x="44" y="36" width="40" height="24" rx="4" fill="#1d2547"/><path d="M44,98 l-12,16 M84,98 l12,16" stroke="#ffd57a" stroke-width="8"/>',
)
export const iconTree = icon(
  '#e7efe0',
  '<path d="M64,84 V114" stroke="#6a4a30" stroke-width="12"/><path d="M64,12 L102,88 H26Z" fill="#2f6b4a"/>',
)
export const iconNote = icon(
  '#b23a48',
  '<ellipse cx="46" cy="92" rx="20" ry="15" fill="#fff4e3"/><path d="M64,92 V26 q26,4 30,30" fill="none" stroke="#fff4e3" stroke-width="9"/>',
)
