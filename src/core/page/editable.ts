/** Whatever takes typed text or a choice: keys and fingers inside it are its own. */
export const editableSelector =
  'input, textarea, select, [contenteditable]:not([contenteditable="false"])';
