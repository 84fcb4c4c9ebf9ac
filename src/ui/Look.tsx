import './ui.css';
import { ThemeProvider, useColorScheme } from '@mui/material/styles';
import { type ReactNode, useEffect } from 'react';
import { useAppearance } from './appearance.ts';
import { theme } from './theme.ts';

/** Colours, letters and spaces of everything inside, light or dark as the signed-in user wants it. */
export function Look({ children }: { children: ReactNode }) {
  return (
    <ThemeProvider theme={theme} defaultMode={useAppearance.getState().darkTheme ? 'dark' : 'light'} storageManager={null}>
      <ColorScheme />
      {children}
    </ThemeProvider>
  );
}

function ColorScheme() {
  const mode = useAppearance(({ darkTheme }) => (darkTheme ? 'dark' : 'light'));
  const { setMode } = useColorScheme();
  useEffect(() => {
    setMode(mode);
    // The system's status bar goes with the page.
    const background = theme.colorSchemes[mode]?.palette?.background.default;
    if (background) document.querySelector('meta[name="theme-color"]')?.setAttribute('content', background);
  }, [mode, setMode]);
  return null;
}
