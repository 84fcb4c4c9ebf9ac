import { useEffect } from 'react';
import { dprint } from '../../reports/log.ts';

/** The screen doesn't go dark while this page is open. Browsers let go whenever the app is out of sight. */
export function useScreenOn() {
  useEffect(() => {
    let isOpen = true;
    let lock: WakeLockSentinel | undefined;
    const hold = async () => {
      if (document.visibilityState !== 'visible' || !navigator.wakeLock) return;
      try {
        lock = await navigator.wakeLock.request('screen');
        if (!isOpen) await lock.release();
      } catch (error) {
        dprint('The screen may go dark', error);
      }
    };
    void hold();
    document.addEventListener('visibilitychange', hold);
    return () => {
      isOpen = false;
      document.removeEventListener('visibilitychange', hold);
      void lock?.release();
    };
  }, []);
}
