/** Native plug-ins of the phone, by name; most are missing on most phones. */
export interface Plugins extends Record<AndroidWidgetName, AndroidWidget> {
  Scanner: { scan(options: { bars: boolean }, done: (text?: string) => void): void }
  Share: {
    share(
      card: (SharedCard | { type: 'image'; imageUrl: string }) & { provider: string; scene?: string },
      done: (shared: boolean) => void,
    ): void
  }
  TimelineWidget: Record<string, (data: object, done: (answer: unknown) => void) => void>
  CalendarProvider: CalendarProvider
  Contacts: ContactsProvider
  /** Android: whether the app holds a permission, such as "android.permission.CAMERA". */
  Permissions: { has(permission: string): boolean | Promise<boolean> }
  SignIn: SignInProviders
}
export const ANDROID_WIDGETS = ['Habit', 'Schedule', 'Points', 'Calendarlibrary', 'Drink', 'Event', 'Matter'] as const
export type AndroidWidgetName = (typeof ANDROID_WIDGETS)[number]
interface AndroidWidget {
  setToken?(token: string, userId: number | string): void
  refreshData?(): void
}
/** The Android phone's calendar store. A row is read as texts; `insert` answers the new row's address. */
interface CalendarProvider {
  timeZone: string
  hasPermission(permission: string): boolean | Promise<boolean>
  requestPermission(permission: string): Promise<{ granted?: string[]; deniedPresent?: string[]; deniedAlways?: string[] }>
  query(address: string): Record<string, string>[]
  insert(address: string, row: Record<string, string | number>): string
  /** Answers the number of rows deleted. */
  remove(address: string): number
}
/** The phone's own address book, never the SIM card's. Without access, a call rejects with a "NotAllowedError". */
interface ContactsProvider {
  requestPermission(): Promise<boolean>
  readAll(): Promise<{ displayName?: string; phoneNumbers?: { value: string }[] }[]>
  create(contact: { givenName: string; phoneNumbers: { type: string; value: string; preferred: boolean }[] }): Promise<void>
}
/** QQ and WeChat. Each answers with fields of its own; a refusal or a cancel rejects. */
interface SignInProviders {
  isInstalled(app: { packageName: string; scheme: string }): boolean
  signIn(provider: 'qq' | 'wx'): Promise<{ code?: string; access_token?: string }>
  userInfo(
    provider: 'qq' | 'wx',
  ): Promise<{ nickname?: string; nickName?: string; figureurl_qq?: string; avatarUrl?: string; gender?: string | number }>
}

/** What a friend sees of a shared page. */
export interface SharedCard {
  title: string
  summary: string
  href: string
  imageUrl: string
}

declare global {
  interface Window {
    /** Put there by the phone's own part of the app. */
    tessalyPlugins?: Partial<Plugins>
    /** The link that the app was opened with last. A link that reaches the running app fires "newintent" on the window. */
    tessalyArguments?: string
  }
}

/** Whether the app runs inside the phone's own part, not in a plain browser. */
export const hasNativePart = () => !!window.tessalyPlugins

export const plugin = <N extends keyof Plugins>(name: N): Plugins[N] | undefined => window.tessalyPlugins?.[name]
export const launchArguments = () => window.tessalyArguments ?? ''
