import { readDateTime } from '../text/dates.ts';

declare const unit: unique symbol;

/** Whole seconds since 1970, the way in which the local database keeps times. Not to be mixed up with Date.now(), so it has a type. */
export type Seconds = number & { readonly [unit]: 'seconds' };

/** The seconds of a date, or of the server's text of one; a part of a second is dropped. */
export const inSeconds = (time: Date | string) =>
  Math.floor((typeof time === 'string' ? readDateTime(time) : time).getTime() / 1000) as Seconds;

export const secondsNow = () => inSeconds(new Date());

export const fromSeconds = (seconds: Seconds) => new Date(seconds * 1000);
