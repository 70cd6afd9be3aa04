/** Native plug-ins of the phone, by name; most are missing on most phones. */
export interface Plugins {
  TimelineWidget: Record<string, (data: object, done: (answer: unknown) => void) => void>
  Schedule: AndroidWidget
  Habit: AndroidWidget
  Points: AndroidWidget
  Calendarlibrary: AndroidWidget
  Drink: AndroidWidget
  Event: AndroidWidget
  Matter: AndroidWidget
}
interface AndroidWidget {
  setToken?(token: string, userId: number | string): void
  refreshData?(): void
}

declare global {
  interface Window {
    /** Put there by the phone's own part of the app. */
    tessalyPlugins?: Partial<Plugins>
  }
}

export const plugin = <N extends keyof Plugins>(name: N): Plugins[N] | undefined => window.tessalyPlugins?.[name]
