import SearchIcon from '@mui/icons-material/Search';
import { type Ref, useEffect, useImperativeHandle, useRef, useState } from 'react';
import { debounceSearch } from './debounce.ts';
import { TextField } from './TextField.tsx';

export interface SearchFieldController {
  /** Puts in a text and searches for it at once, as for a scanned code. */
  search: (text: string) => void;
}

interface SearchFieldProps {
  hint: string;
  /** The field's first value; with `selectValue` it is selected, so that typing replaces it. */
  value?: string;
  selectValue?: boolean;
  autoFocus?: boolean;
  /** Hears the text when typing pauses; also the empty one. */
  onChange: (text: string) => unknown;
  /** Hears what is to be searched for without a pause: the Enter key, also a scanner's. */
  onSubmit?: (text: string) => unknown;
  /** Hears when it is emptied with its button. */
  onClear?: () => unknown;
  ref?: Ref<SearchFieldController>;
  'data-testid'?: string;
}

export function SearchField({ onChange, onSubmit = onChange, selectValue, onClear, ref, ...props }: SearchFieldProps) {
  const latest = useRef(onChange);
  useEffect(() => {
    latest.current = onChange;
  });
  const [{ searchFor, clearSearch, cancel }] = useState(() => debounceSearch((text) => latest.current(text)));
  useEffect(() => cancel, [cancel]);

  const field = useRef<HTMLInputElement>(null);
  useEffect(() => {
    if (selectValue) field.current?.select();
  }, [selectValue]);
  const submit = (text: string) => {
    cancel();
    onSubmit(text);
  };
  useImperativeHandle(ref, () => ({
    search(text) {
      if (field.current) field.current.value = text;
      submit(text);
    },
  }));

  return (
    <TextField
      {...props}
      ref={field}
      start={<SearchIcon />}
      clearable
      enterKeyHint="search"
      autoComplete="off"
      spellCheck={false}
      reserveErrorTextSpace={false}
      onChange={searchFor}
      onSubmit={submit}
      onClear={() => {
        clearSearch();
        onClear?.();
      }}
    />
  );
}
