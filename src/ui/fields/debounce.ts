const pause = 300;

/** Reports the text of a search once per pause in typing, not once per key. */
export function debounceSearch(report: (text: string) => unknown) {
  let delivery: ReturnType<typeof setTimeout> | undefined;
  const cancel = () => clearTimeout(delivery);
  return {
    cancel,
    searchFor(text: string) {
      cancel();
      delivery = setTimeout(report, pause, text);
    },
    clearSearch() {
      cancel();
      report('');
    },
  };
}
