/** The server can't run with this setup. The message tells the operator in one line what to change. */
export class SetupFault extends Error {}

const DATABASE_FAULTS: [RegExp, string][] = [
  [/^SQLITE_FULL/, 'the disk is full, and this version has to add something. Make space, and start again.'],
  [/^SQLITE_(IOERR|READONLY|CANTOPEN|PERM)/, "this user can't write to the data folder, or the disk is read-only or damaged."],
  [/^SQLITE_BUSY/, 'another program is using it, such as another server or a backup. Stop it or wait until it ends, and start again.'],
  [/^SQLITE_(CORRUPT|NOTADB)/, 'the file is damaged. Replace it with a backup.'],
]

function lineOf(error: unknown): string | undefined {
  if (error instanceof SetupFault) return error.message
  const { code } = error as { code?: string }
  const words = DATABASE_FAULTS.find(([codes]) => codes.test(code ?? ''))?.[1]
  return words && `The database can't be opened (${code}): ${words}`
}

/** Runs a program. If its setup is wrong, it ends with that one line, without a stack trace. */
export async function orExit<T>(work: () => T | Promise<T>): Promise<T> {
  try {
    return await work()
  } catch (error) {
    const line = lineOf(error)
    if (!line) throw error
    console.error(line)
    process.exit(1)
  }
}
