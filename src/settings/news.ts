import { create } from 'zustand';
import { preferences } from '../storage/small/preferences.ts';

/** News count as seen from the second start of a version on, or once somebody has read them. */
export const useNews = create(() => {
  const seen = preferences.get('newsVersion') === __APP_VERSION__;
  preferences.set('newsVersion', __APP_VERSION__);
  return { seen };
});

export const markNewsSeen = () => useNews.setState({ seen: true });
