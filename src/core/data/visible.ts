/** White space, controls, lone accents, and the signs that are drawn as nothing. */
const unseen = /[\s\p{Cc}\p{Cf}\p{M}\p{Default_Ignorable_Code_Point}\u2800]/gu;
/** They turn the direction of writing, also of what follows. */
const turns = /[\u061c\u200e\u200f\u202a-\u202e\u2066-\u2069]/g;

export const visibleLength = (text: string): number => text.replace(unseen, '').length;

/** Whether readers would see nothing of it. */
export const isBlank = (text: string): boolean => visibleLength(text) === 0;

/** For names and titles: copied contacts bring marks that would turn or break the sentences they stand in. */
export const asLine = (text: string): string => text.replace(turns, '').replace(/\p{Cc}+/gu, ' ');
