// Runs before the first paint, so that a dark page is never white first. The same rule as in
// src/core/page/theme.tsx, which takes over once the application runs.
{
  let stored = null;
  try {
    stored = localStorage.getItem('theme');
  } catch {
    // Storage may be closed to this page: then the device decides.
  }
  const device = matchMedia('(prefers-color-scheme: dark)').matches;
  const dark = stored === 'dark' || (stored !== 'light' && device);
  document.documentElement.classList.toggle('dark', dark);
}
