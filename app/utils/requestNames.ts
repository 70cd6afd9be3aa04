/*
 * A save whose reply got lost may have been done. Sent again under the same name it is answered again, or corrects what it
 * has made, and makes nothing twice.
 */
export const newRequestId = () => crypto.getRandomValues(new Uint32Array(4)).join('-')

/** A form, or whatever else is kept with what was typed for one new record. */
interface Form {
  requestId?: string
}
const named = new Map<string, Form>()

/** Names the new record of a form. The name stays in the form until the server has said that it is done: what is saved after that is another one. */
export function nameNew(form: Form): string {
  const name = (form.requestId ??= newRequestId())
  named.set(name, form)
  return name
}
export function endName(name: string) {
  delete named.get(name)?.requestId
  named.delete(name)
}
