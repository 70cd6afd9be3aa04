import { type Place, address } from '@model/books/address'
import type { SelfSaving } from '@/use/selfSaving'
import { $api } from '@/utils/api'

export type PlaceText = Pick<Place, 'selectedLocation' | 'remark'> & { [axis in 'latitude' | 'longitude']: number | null }

/** A place is saved when its page closes. */
export const placeSaving: SelfSaving<PlaceText> = {
  kind: address,
  isBlank: (place) => !place.remark && !!placeSaving.lacks!(place),
  lacks: ({ selectedLocation, latitude }) => (latitude === null ? '没有选择位置' : !selectedLocation.trim() && '没有填写名称'),
  send: $api.updateAddress as SelfSaving<PlaceText>['send'],
  unsent: '地址未保存，连上网络后会自动保存',
}
