/** Every colour means something: green open, amber waiting, red failed, sky news, grey finished. */
export type Tone =
  'sky' | 'green' | 'amber' | 'red' | 'violet' | 'orange' | 'indigo' | 'cyan' | 'grey';
