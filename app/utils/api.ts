import type { Answer } from '@model/kinds'
import { type Operation, type OperationName, type Operations, operationPath, operations } from '@model/operations'
import { type Envelope, http } from './requset'

type Call<N extends OperationName> =
  Operations[N] extends Operation<string, string, infer WithId>
    ? WithId extends true
      ? (data: object, id: number | string) => Promise<Envelope<Answer<N>>>
      : (data?: object) => Promise<Envelope<Answer<N>>>
    : never

function send(operation: Operation, data: object = {}, id?: number | string) {
  const { verb, withId, loading, signedOut, form, file } = operation
  return http({
    url: operationPath(operation) + (withId ? `/${id}` : ''),
    method: verb,
    data,
    hideLoading: !loading,
    signedOut,
    form,
    file,
  })
}

/** Every operation of the server as a function of its name. Its reply is an envelope, also when it failed. */
export const $api = {
  ...(Object.fromEntries(
    Object.entries(operations).map(([name, operation]) => [name, (data?: object, id?: number | string) => send(operation, data, id)]),
  ) as { [N in OperationName]: Call<N> }),

  batchDeleteCard: (ids: unknown) => send(operations.batchDeleteCard, { ids: Array.isArray(ids) ? ids : [] }),
}
