import type { Component } from 'vue'
import { componentOf } from '../pages'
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

/** A screen's file comes when it is first opened. Where it can't be had, the user hears why nothing opens. */
export async function screenFile(path: string): Promise<Component> {
  try {
    await Promise.all([...missing].map(askAgain))
    return await componentOf(path)
  } catch (error) {
    toast('网络请求失败')
    throw error
  }
}
