import rooms from 'virtual:screens'
import type { Component } from 'vue'
import { toast } from './notice'

/** Stylesheets that couldn't be had. The bundler's loader asks for each one only once. */
const missing = new Set<HTMLLinkElement>()
export const watchStylesheets = () =>
  addEventListener('error', ({ target }) => target instanceof HTMLLinkElement && target.rel === 'stylesheet' && missing.add(target), true)

function askAgain(link: HTMLLinkElement): Promise<unknown> {
  missing.delete(link)
  const next = link.cloneNode() as HTMLLinkElement
  link.replaceWith(next)
  return new Promise((done, fail) => Object.assign(next, { onload: done, onerror: fail }))
}

/** Screens that come with the app itself, by their address. */
export const screensAtHand = new Map<string, Component>()

async function componentOf(path: string): Promise<Component> {
  const room = await rooms[path.slice(0, path.lastIndexOf('/'))]!()
  return (await room.default[`/app${path}.vue`]!()).default
}

/** Whether the server has got a newer app since this one started: then the files that this one asks for are gone. */
async function isOutdated(): Promise<boolean> {
  const start = document.querySelector('script[type=module]')!.getAttribute('src')!
  const page = await fetch('/').then(
    (reply) => reply.text(),
    () => '',
  )
  return page.includes('type="module"') && !page.includes(start)
}

/** A screen's file comes when it is first opened. Where it can't be had, the user hears why nothing opens. */
export async function screenFile(path: string): Promise<Component> {
  try {
    await Promise.all([...missing].map(askAgain))
    return screensAtHand.get(path) ?? (await componentOf(path))
  } catch (error) {
    toast('网络请求失败')
    void isOutdated().then((outdated) => outdated && location.reload())
    throw error
  }
}
