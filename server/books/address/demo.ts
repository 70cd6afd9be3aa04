import type { Demo } from '../../demo'

export async function demo({ call, days }: Demo) {
  const add = (selectedLocation: string, latitude: number, longitude: number, remark: string, ago: number) =>
    call('updateAddress', { selectedLocation, latitude, longitude, remark }, ago)
  for (let ago = days; ago > 30; ago -= 7) await add(`街角小店 ${ago}`, 30.2 + (ago % 97) / 1000, 120.1 + (ago % 89) / 1000, '', ago)
  const id = await add('外婆家', 30.3192, 120.1421, '3 幢 2 单元，门口有棵桂花树', 25)
  await add('断桥', 30.2587, 120.1517, '清晨人少', 9)
  await add('杭州东站', 30.2909, 120.2131, '', 2)
  await call('updateAddress', { id, isTop: 1 })
  await call('deleteAddress', { id: await add('停车位', 30.25, 120.16, '', 1) })
  await call('listAddress', {})
  await call('mapTiles', {})
}
