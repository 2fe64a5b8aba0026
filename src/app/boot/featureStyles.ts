// A module of its own: the bundler moves these imports to the top of their file, and the theme, which
// declares the order of the layers, must come before them.
import.meta.glob('../../features/**/*.css', { eager: true });
