import { dayOf } from '@model/day'

/** The one source of now and today on the phone. */
export const clock = {
  now: () => new Date(),
  today: () => dayOf(clock.now()),
}
