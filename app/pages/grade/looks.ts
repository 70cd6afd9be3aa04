const COLOURS = ['#8B9DC3', '#7BA88E', '#C49A9A', '#7BA3C9', '#C9B88E', '#9B8EC4']

/** The colour of a subject or person, by the position in its list. */
export const colourAt = (place: number) => COLOURS[place % COLOURS.length]!
