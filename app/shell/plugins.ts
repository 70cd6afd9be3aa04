/** The phone's native plug-ins, by name. Most phones lack most of them. */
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
  /** Only on Android. Whether the app has a permission, such as "android.permission.CAMERA". */
  Permissions: { has(permission: string): boolean | Promise<boolean> }
  SignIn: SignInProviders
}
export const ANDROID_WIDGETS = ['Habit', 'Schedule', 'Points', 'Calendarlibrary', 'Drink', 'Event', 'Matter'] as const
export type AndroidWidgetName = (typeof ANDROID_WIDGETS)[number]
interface AndroidWidget {
  setToken?(token: string, userId: number | string): void
  refreshData?(): void
}
/** The calendar of an Android phone. Rows are read as texts, and `insert` returns the address of the new row. */
interface CalendarProvider {
  timeZone: string
  hasPermission(permission: string): boolean | Promise<boolean>
  requestPermission(permission: string): Promise<{ granted?: string[]; deniedPresent?: string[]; deniedAlways?: string[] }>
  query(address: string): Record<string, string>[]
  insert(address: string, row: Record<string, string | number>): string
  /** Returns the number of deleted rows. */
  remove(address: string): number
}
/**
 * The phone's own address book, without that of the SIM card. If access isn't allowed, a call rejects with a "NotAllowedError".
 */
interface ContactsProvider {
  requestPermission(): Promise<boolean>
  readAll(): Promise<{ displayName?: string; phoneNumbers?: { value: string }[] }[]>
  create(contact: { givenName: string; phoneNumbers: { type: string; value: string; preferred: boolean }[] }): Promise<void>
}
/** QQ and WeChat. Each returns its own fields. If the sign-in is refused or cancelled, the call rejects. */
interface SignInProviders {
  isInstalled(app: { packageName: string; scheme: string }): boolean
  signIn(provider: 'qq' | 'wx'): Promise<{ code?: string; access_token?: string }>
  userInfo(
    provider: 'qq' | 'wx',
  ): Promise<{ nickname?: string; nickName?: string; figureurl_qq?: string; avatarUrl?: string; gender?: string | number }>
}

/** What is shown to whoever receives a shared page. */
export interface SharedCard {
  title: string
  summary: string
  href: string
  imageUrl: string
}

declare global {
  interface Window {
    /** Set by the installed app. */
    tessalyPlugins?: Partial<Plugins>
    /** The last link that has opened the app. If the app is already running, the window gets a "newintent" event. */
    tessalyArguments?: string
  }
}

/** Whether this is the installed app, not a browser. */
export const hasNativePart = () => !!window.tessalyPlugins

export const plugin = <N extends keyof Plugins>(name: N): Plugins[N] | undefined => window.tessalyPlugins?.[name]
export const launchArguments = () => window.tessalyArguments ?? ''
