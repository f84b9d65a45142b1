/** In browsers, the arrow keys change the day wherever the focus is, so its name is the heading of the page. */
export const dayNameRole = { role: 'heading', 'aria-level': 1 } as const
