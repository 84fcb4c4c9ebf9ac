import { createTheme, getContrastRatio } from '@mui/material/styles';
import type {} from '@mui/material/themeCssVarsAugmentation';

/** The colours of the house. Menu groups and many screens name them. */
export const colors = {
  primaryColor: '#812990',
  primaryLight: '#B289BE',
  mutedTextColor: '#333333',
  red: '#FD575B',
  orange: '#FF8757',
  green: '#3CAF7E',
  blue: '#3F78A4',
  lightBlue: '#94BBDC',
  transferBlue: '#6A9AC0',
  yellowColor: '#EABB30',
  gray: '#8E8E93',
  lightGray: '#B0B0B3',
  slateGreen: '#317873',
  fisGreen: '#599C43',
  pink: '#FF4081',
  cartonBrown: '#CD9F61',
  deepRed: '#C62B31',
  deepOrange: '#B4480F',
  deepGreen: '#1E7B54',
  darkGray: '#5F5F66',
} as const;

const font = '"Inter Variable", system-ui, sans-serif';
export const monofont = '"Roboto Mono Variable", ui-monospace, monospace';

const white = '#FFFFFF';
const ink = '#1F1F1F';
const minContrast = 4.5;

/** White or nearly black: what can be read on a surface of this colour, also in the sun. */
export const textOn = (surface: string) => (getContrastRatio(surface, white) >= minContrast ? white : ink);

const filled = (main: string, light?: string) => ({ main, ...(light && { light }), contrastText: textOn(main) });

/** The house's light purple, red, green and orange are too pale for words on white: the light theme has the deeper ones for them. */
export const theme = createTheme({
  cssVariables: { colorSchemeSelector: 'data-theme' },
  colorSchemes: {
    light: {
      palette: {
        contrastThreshold: minContrast,
        primary: filled(colors.primaryColor, '#8A5A96'),
        secondary: filled(colors.primaryColor, '#8A5A96'),
        error: filled(colors.deepRed),
        warning: filled(colors.deepOrange),
        success: filled(colors.deepGreen),
        info: filled(colors.blue),
        background: { default: white, paper: white },
        text: { primary: colors.mutedTextColor, secondary: colors.darkGray, disabled: '#737378' },
        divider: '#CCCCCC',
      },
    },
    dark: {
      palette: {
        contrastThreshold: minContrast,
        primary: filled(colors.yellowColor, colors.yellowColor),
        secondary: filled(colors.yellowColor, colors.yellowColor),
        error: filled('#FF7B7E'),
        warning: filled(colors.orange),
        success: filled(colors.green),
        info: filled(colors.lightBlue),
        background: { default: '#171717', paper: colors.mutedTextColor },
        text: { primary: white, secondary: '#B5B5BA', disabled: '#A0A0A5' },
        divider: '#55555A',
      },
    },
  },
  shape: { borderRadius: 10 },
  focusVisible: true,
  motion: { reducedMotion: 'system' },
  typography: {
    fontFamily: font,
    h6: { fontSize: '1.125rem', fontWeight: 600, lineHeight: 1.3 },
    button: { fontSize: '1rem', fontWeight: 600, lineHeight: 1.25, textTransform: 'none' },
  },
  components: {
    // A moving ripple costs a cheap terminal more than it says; a pressed button darkens instead.
    MuiButtonBase: { defaultProps: { disableRipple: true }, styleOverrides: { root: { '&:active': { filter: 'brightness(0.9)' } } } },
    MuiButton: {
      defaultProps: { disableElevation: true },
      styleOverrides: {
        root: { minHeight: 48 },
        contained: {
          '&.Mui-disabled': { opacity: 0.5, color: 'var(--variant-containedColor)', backgroundColor: 'var(--variant-containedBg)' },
        },
      },
    },
    MuiIconButton: { styleOverrides: { root: { minWidth: 48, minHeight: 48 } } },
    MuiChip: { styleOverrides: { root: { minWidth: 48, height: 40, borderRadius: 20, fontSize: '0.875rem' } } },
  },
});
