import folders from 'virtual:screens'
import type { Component } from 'vue'
import { askForMissingStyles } from './appFiles'

/** The screens that are loaded together with the app, by their address. */
export const screensAtHand = new Map<string, Component>()

/** Loads a screen's file when it is first opened. */
export async function screenFile(path: string): Promise<Component> {
  await askForMissingStyles()
  const atHand = screensAtHand.get(path)
  if (atHand) return atHand
  const folder = await folders[path.slice(0, path.lastIndexOf('/'))]!()
  return (await folder.default[path]!()).default
}
