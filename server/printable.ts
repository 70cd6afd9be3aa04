/** Texts that others wrote, for a terminal: it would obey the control characters among them. */
export const printable = (text: string) => text.replace(/[^\P{Cc}\n\t]/gu, '')
