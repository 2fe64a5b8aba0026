import {
  createContext,
  type ReactNode,
  use,
  useEffect,
  useLayoutEffect,
  useMemo,
  useState,
  useSyncExternalStore,
} from 'react';

type Appearance = 'light' | 'dark';
type ThemePreference = Appearance | 'system';

export interface Theme {
  /** What is on screen now. */
  theme: Appearance;
  preference: ThemePreference;
  toggleTheme(): void;
  useSystemTheme(): void;
}

const storageKey = 'theme';
const ThemeContext = createContext<Theme | null>(null);

// `public/theme.js` decides by the same rule before the first paint: change both.
function storedPreference(): ThemePreference {
  try {
    const stored = localStorage.getItem(storageKey);
    return stored === 'light' || stored === 'dark' ? stored : 'system';
  } catch {
    return 'system';
  }
}

function store(preference: ThemePreference): void {
  try {
    localStorage.setItem(storageKey, preference);
  } catch {
    // Without storage the choice lasts as long as the page.
  }
}

const darkScheme = () => globalThis.matchMedia?.('(prefers-color-scheme: dark)');
const isDeviceDark = () => darkScheme()?.matches ?? false;

/** A web view in the background may miss the change itself, so coming back counts as one too. */
function watchDevice(changed: () => void): () => void {
  const scheme = darkScheme();
  const sources: [EventTarget | undefined, string][] = [
    [scheme, 'change'],
    [window, 'focus'],
    [window, 'pageshow'],
    [document, 'visibilitychange'],
  ];
  for (const [source, name] of sources) source?.addEventListener(name, changed);
  return () => {
    for (const [source, name] of sources) source?.removeEventListener(name, changed);
  };
}

export function ThemeProvider({ children }: { children: ReactNode }) {
  const [preference, setPreference] = useState(storedPreference);
  const device = useSyncExternalStore(watchDevice, isDeviceDark) ? 'dark' : 'light';
  const theme = preference === 'system' ? device : preference;

  // Another tab's choice counts here too: this one would otherwise write its own back some day.
  useEffect(() => {
    const follow = ({ key }: StorageEvent) => {
      if (key === storageKey) setPreference(storedPreference());
    };
    window.addEventListener('storage', follow);
    return () => window.removeEventListener('storage', follow);
  }, []);

  useLayoutEffect(() => {
    store(preference);
    document.documentElement.classList.toggle('dark', theme === 'dark');
  }, [preference, theme]);

  const value = useMemo<Theme>(
    () => ({
      theme,
      preference,
      toggleTheme: () => setPreference(theme === 'dark' ? 'light' : 'dark'),
      useSystemTheme: () => setPreference('system'),
    }),
    [theme, preference],
  );
  return <ThemeContext value={value}>{children}</ThemeContext>;
}

export function useTheme(): Theme {
  const theme = use(ThemeContext);
  if (!theme) throw new Error('useTheme must be used within ThemeProvider');
  return theme;
}
