/*
 * A save whose reply got lost may have been done. Sent again under the same name it is answered again, or corrects what it
 * has made, and makes nothing twice.
 */
export const newRequestId = () => crypto.getRandomValues(new Uint32Array(4)).join('-')

/** A form, or whatever else is kept with what was typed for one new record. */
interface Form {
  requestId?: string
}
const forms = new Map<string, Form>()

/**
 * The form with a name for the new record that it makes. It keeps the name until the server has said that the record is
 * stored: what is saved after that is another one.
 */
export function named<F extends object>(form: F & Form) {
  forms.set((form.requestId ??= newRequestId()), form)
  return form as F & Required<Form>
}
export function endName(name: string) {
  delete forms.get(name)?.requestId
  forms.delete(name)
}
