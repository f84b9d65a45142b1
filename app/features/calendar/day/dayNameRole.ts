/** On phones, people who use a screen reader change the day by swiping up or down on its name. */
export const dayNameRole = { accessibilityRole: 'adjustable' } as const
