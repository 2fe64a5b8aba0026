// The quick half of `npm test`: format, lint, types, class names and both builds.
process.argv[2] = '--checks';
await import('./test.ts');
export {};
