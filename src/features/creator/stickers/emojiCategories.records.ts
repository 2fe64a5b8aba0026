export const splitWords = (text: string) => text.trim().split(/\s+/);

const category = (id: string, label: string, keywords: string, emojis: string) => ({
  id,
  label,
  keywords: splitWords(keywords).join(' '),
  emojis: splitWords(emojis),
});

export const emojiStickerCategories = [
  category(
    'recent',
    'Recenti',
    'recenti usate preferite frequenti ultime popular virali top ciao saluto',
    `💪 ❤️ ✔️ 🤔 😎 🎶 🥳 💩 🤣 🎉 🤦 😍 😡 😱 👏 ☺️ 😩 😔 😭 ❌ 😈 🤮 🧸 🐣 😅 🙏 🥹 ⭕ ⚪ 🥰
     😠 🤬 🔥 ✨ ⭐ ✅ 💼 📍 ⏰ 🚀 💬`,
  ),
  category(
    'faces',
    'Faccine',
    'faccine volto viso faccia emoji emozioni sorriso ridere smile umore sonno stanco sorpresa',
    `😀 😃 😄 😁 😆 😅 😂 🤣 🥲 🥹 ☺️ 😊 😇 🙂 🙃 😉 😌 😍 🥰 😘 😗 😙 😚 😋 😛 😝 😜 🤪 🤨 🧐
     🤓 😎 🥸 🤩 🥳 😏 😒 😞 😔 😟 😕 🙁 ☹️ 😣 😖 😫 😩 🥺 😢 😭 😤 😠 😡 🤬 🤯 😳 🥵 🥶 😱 😨
     😰 😥 😓 🤗 🤔 🤭 🤫 🤥 😶 😐 😑 😬 🙄 😯 😦 😧 😮 😲 🥱 😴 🤤 😪 😵 🤐 🥴 🤢 🤮 🤧 😷 🤒
     🤕 🤑 🤠 😈 💩`,
  ),
  category(
    'gestures',
    'Gesti',
    'gesti mani mano like pollice applauso preghiera forza dito pugno stretta accordo vittoria',
    `👋 🤚 🖐️ ✋ 🖖 👌 🤌 🤏 ✌️ 🤞 🫰 🤟 🤘 🤙 👈 👉 👆 👇 ☝️ 🫵 👍 👎 ✊ 👊 🤛 🤜 👏 🙌 🫶 👐
     🤲 🤝 🙏 ✍️ 💅 🤳 💪 🦾 👀 🧠`,
  ),
  category(
    'hearts',
    'Cuori',
    'cuori cuore amore love like preferito emozione rosso affetto passione romantico fumetto',
    `❤️ 🧡 💛 💚 💙 💜 🖤 🤍 🤎 💔 ❤️‍🔥 ❤️‍🩹 ❣️ 💕 💞 💓 💗 💖 💘 💝 💟 ♥️ 💌 💋 💯 💢 💥 💫 💦 💨
     💬 🗨️ 🗯️ 💭 💤 🌹 💐`,
  ),
  category(
    'work',
    'Lavoro',
    `lavoro work azienda assunzione hiring candidatura officina strumenti ufficio cantiere mestiere
     operaio attrezzi contratto colloquio curriculum`,
    `💼 👷 👷‍♀️ 👷‍♂️ 🧑‍💻 👩‍💻 👨‍💻 🧑‍🔧 👩‍🔧 👨‍🔧 🧑‍🏭 👩‍🏭 👨‍🏭 🧑‍🍳 👩‍🍳 👨‍🍳 🧑‍🌾 👩‍🌾 👨‍🌾 🧑‍🏫
     👩‍🏫 👨‍🏫 🧑‍⚕️ 👩‍⚕️ 👨‍⚕️ 🧑‍💼 👩‍💼 👨‍💼 🧑‍🔬 👩‍🔬 👨‍🔬 🧑‍🎨 👩‍🎨 👨‍🎨 🧑‍🚒 🧑‍✈️ 🧑‍⚖️ 👮 🕵️ 🏢
     🏭 🏗️ 🏪 🏦 🔧 🔨 ⚒️ 🛠️ ⛏️ 🪚 🪛 🔩 ⚙️ 🧰 🪜 🧱 🪵 🦺 ⛑️ 🧹 🪣 ✂️ 🧵 📐 📏 📋 📁 📂 🗂️ 📄
     📑 📊 📈 📉 📅 🗓️ 📌 📍 📎 🖊️ ✏️ 📝 📦 📧 📣 ⏰ ⏳ ⌛ 🤝 🎓 🚚 🚜 🚧`,
  ),
  category(
    'people',
    'Persone',
    'persone persona uomo donna team famiglia avatar bambino amici colleghi gruppo coppia',
    `👶 🧒 👦 👧 🧑 👨 👩 🧔 👱 👩‍🦰 👨‍🦰 👩‍🦱 👨‍🦱 👩‍🦳 👨‍🦳 👨‍🦲 🧓 👴 👵 🧕 👳 🙋 🙋‍♀️ 🙋‍♂️ 💁 🙆 🙅 🤷
     🤦 🙇 🤵 👰 🤰 🤱 🎅 🦸 🧙 🚶 🏃 💃 🕺 🧘 🧑‍🦽 🧑‍🎓 👭 👫 👬 💑 👪 👨‍👩‍👧 👩‍👦 👨‍👧 🗣️ 👤 👥`,
  ),
  category(
    'animals',
    'Animali',
    `animali animale cane gatto topo criceto coniglio volpe orso leone tigre mucca maiale uccello
     cavallo insetto pesce natura fattoria`,
    `🐶 🐕 🐩 🐱 🐈 🐈‍⬛ 🐭 🐹 🐰 🦊 🐻 🐼 🐨 🐯 🦁 🐮 🐷 🐸 🐵 🙈 🙉 🙊 🐔 🐧 🐦 🐤 🐣 🦆 🦅 🦉
     🦇 🐺 🐗 🐴 🦄 🐝 🐛 🦋 🐌 🐞 🐜 🕷️ 🐢 🐍 🦎 🦖 🐙 🦑 🦐 🦞 🦀 🐡 🐠 🐟 🐬 🐳 🦈 🐊 🦓 🦍
     🐘 🦒 🦘 🐪 🐑 🐐 🦌 🦜 🦢 🦩 🕊️ 🐿️ 🦔 🐾`,
  ),
  category(
    'food',
    'Cibo',
    `cibo food pizza caffe caffè coffee drink cucina mangiare bere frutta verdura pane pasta dolce
     pranzo cena colazione ristorante aperitivo`,
    `🍎 🍐 🍊 🍋 🍌 🍉 🍇 🍓 🫐 🍈 🍒 🍑 🥭 🍍 🥥 🥝 🍅 🍆 🥑 🥦 🥬 🥒 🌶️ 🫑 🌽 🥕 🫒 🧄 🧅 🥔
     🍄 🌰 🥐 🥯 🍞 🥖 🥨 🧀 🥚 🍳 🥞 🥓 🥩 🍗 🍖 🌭 🍔 🍟 🍕 🥪 🌮 🌯 🥗 🥘 🍝 🍜 🍲 🍛 🍣 🥟
     🍤 🍚 🍧 🍨 🍦 🥧 🧁 🍰 🎂 🍮 🍭 🍬 🍫 🍿 🍩 🍪 🍯 🥛 ☕ 🍵 🥤 🍺 🍻 🥂 🍷 🍸 🍹 🍾 🍽️`,
  ),
  category(
    'activities',
    'Attività',
    'sport attività giochi musica festa evento hobby dado calcio tennis palestra premio arte teatro',
    `⚽ 🏀 🏈 ⚾ 🥎 🎾 🏐 🏉 🥏 🎱 🎳 🏓 🏸 🏒 ⛳ 🏹 🎣 🤿 🥊 🥋 🛹 ⛸️ 🎿 ⛷️ 🏂 🏋️ 🤸 🤺 🏇 🏄
     🏊 🚣 🧗 🚵 🚴 🏆 🥇 🥈 🥉 🏅 🎫 🎪 🎭 🎨 🎬 🎤 🎧 🎼 🎶 🎹 🥁 🎷 🎺 🎸 🎻 🎲 ♟️ 🎯 🎮 🕹️
     🧩 🧸 🎉 🎊 🎈 🎁 🎀 🎆 🎄 🎃`,
  ),
  category(
    'travel',
    'Viaggi',
    `viaggi viaggio auto macchina automobile taxi bus autobus treno aereo nave moto bici vacanza
     città montagna trasporti`,
    `🚗 🚕 🚙 🚌 🚎 🏎️ 🚓 🚑 🚒 🚐 🛻 🚚 🚛 🚜 🛴 🚲 🛵 🏍️ 🚡 🚠 🚋 🚄 🚂 🚆 🚇 🚉 ✈️ 🛫 🛬 🛩️
     🚀 🛸 🚁 🛶 ⛵ 🚤 🛳️ ⛴️ 🚢 ⚓ ⛽ 🚦 🚏 🗺️ 🧭 🧳 🗽 🗼 🏰 🏟️ 🎡 🎢 ⛲ ⛱️ 🏖️ 🏝️ 🏜️ 🌋 ⛰️ 🏔️
     🏕️ ⛺ 🏠 🏡 🏘️ 🏥 🏨 🏫 🏛️ ⛪ 🛣️ 🌅 🌄 🌇 🏙️ 🌃 🌉 🌍`,
  ),
  category(
    'objects',
    'Oggetti',
    'oggetti telefono smartphone computer pc tastiera monitor stampante denaro chiave libro orologio',
    `⌚ 📱 💻 ⌨️ 🖥️ 🖨️ 🖱️ 💾 💿 📷 📸 📹 🎥 📞 ☎️ 📺 📻 🎙️ ⏱️ ⏰ 📡 🔋 🔌 💡 🔦 🕯️ 🧯 💸 💵 💶
     🪙 💰 💳 🧾 💎 ⚖️ 🔧 🔨 🧲 🔭 🔬 🩺 💊 🌡️ 🧪 🧺 🧼 🧽 🛎️ 🔑 🗝️ 🚪 🪑 🛋️ 🛏️ 🖼️ 🛍️ 🛒 ✉️ 🏷️
     📰 📚 📖 🔖 🔗 🖌️ 🔍 🔒 🔓 👓`,
  ),
  category(
    'symbols',
    'Simboli',
    'simboli stelle stella fuoco fiamma lampo scintilla frecce meteo sole luna segnale attenzione',
    `⭐ 🌟 ✨ ⚡ 🔥 💥 ☀️ 🌤️ ⛅ ☁️ 🌧️ ⛈️ ❄️ 🌈 🌙 💧 🌊 🍀 ✅ ✔️ ☑️ ❌ ❎ ⭕ 🚫 ⛔ 🛑 ⚠️ ❗ ❓
     ‼️ ⁉️ ♻️ ♿ ℹ️ 🆕 🆗 🆙 🆒 🆓 🆘 🔝 🔜 ➡️ ⬅️ ⬆️ ⬇️ ↗️ ↘️ ↙️ ↖️ ↔️ ↩️ ↪️ 🔄 🔁 ▶️ ⏸️ ⏩ ➕
     ➖ ✖️ ➗ ♾️ 💲 🔔 🔕 🔊 🔴 🟠 🟡 🟢 🔵 🟣 ⚫ ⚪ 🔺 🔻 🔶 🔷 💠`,
  ),
  category(
    'flags',
    'Bandiere',
    'bandiere bandiera nazioni paesi italia europa america inglese lingua estero mondo',
    `🏁 🚩 🏳️ 🏴 🏳️‍🌈 🇮🇹 🇪🇺 🇸🇲 🇨🇭 🇫🇷 🇩🇪 🇪🇸 🇵🇹 🇬🇧 🇮🇪 🇳🇱 🇧🇪 🇦🇹 🇬🇷 🇵🇱
     🇷🇴 🇦🇱 🇺🇦 🇸🇪 🇭🇷 🇹🇷 🇲🇦 🇹🇳 🇪🇬 🇸🇳 🇺🇸 🇨🇦 🇲🇽 🇧🇷 🇦🇷 🇨🇳 🇯🇵 🇮🇳 🇵🇭 🇦🇺`,
  ),
];
