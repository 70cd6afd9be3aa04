/** Makes texts from other people safe to print in a terminal, which would obey the control characters in them. */
export const printable = (text: string) => text.replace(/[^\P{Cc}\n\t]/gu, '')
