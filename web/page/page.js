// The instrument in a browser: its screen by VNC, and its front panel beside it.

import RFB from "./novnc/core/rfb.js";

// The panel: each section with its rows of keys and knobs, by the names of their tokens. A knob's last name is its push.
const sections = [
    ["Run Control", [key("Run / Stop", "HK_RUN_STOP"), key("Single", "HK_SINGLE"),
                     key("Auto Scale", "HK_AUTOSCALE"), key("Default Setup", "HK_DFLT_SETUP")]],
    ["Horizontal", [knob("Scale", "HKNB_TIMESDIV", "PK_TIMESDIV"), key("Horiz", "HK_HORIZONTAL"),
                    key("Zoom", "HK_ZOOM"), knob("Position", "HKNB_TIMEPOS", "PK_TIMEPOS"),
                    key("Search", "HK_SEARCH"), key("Navigate", "HK_NAVIGATE"),
                    keys(["◀", "HK_NAV_LEFT"], ["■", "HK_NAV_STOP"], ["▶", "HK_NAV_RIGHT"])]],
    ["Trigger", [knob("Level", "HKNB_TRIG_LEVEL", "PK_TRIG_LEVEL"), key("Trigger", "HK_TRIGGER"),
                 key("Mode Coupling", "HK_MODE_CPLG"), key("Force Trigger", "HK_FORCE_TRIG")]],
    ["Vertical", [...each((n) => knob("Scale", `HKNB_CH${n}VOLT`, `PK_CH${n}VOLT`)),
                  ...each((n) => key(`${n}`, `HK_CH${n}MODE`, `channel${n}`)),
                  ...each((n) => knob("Position", `HKNB_CH${n}POS`, `PK_CH${n}POS`))]],
    ["Entry", [knob("Entry", "HKNB_ENTRY", "PK_ENTRY"), key("Back", "HK_MENU_OFF"), key("Help", "HK_HELP"),
               key("Intensity", "HK_WFM_INTENSITY"),
               knob("Intensity", "HKNB_WFM_INTENSITY", "PK_WFM_INTENSITY", "intensity-knob")]],
    ["Measure", [knob("Cursors", "HKNB_CURSORS", "PK_CURSORS_SEL"), key("Cursors", "HK_CURSORS"),
                 key("Meas", "HK_MEASURE"), key("Analyze", "HK_ANALYZE")]],
    ["More Sources", [knob("Scale", "HKNB_MUX_SCALE", "PK_MUX_SCALE"), key("Digital", "HK_DIGMODE"),
                      key("Math", "HK_MATH"), knob("Position", "HKNB_MUX_POS", "PK_MUX_POS"),
                      key("Label", "HK_LABEL"), key("Serial", "HK_SERIAL_DECODE"), key("Ref", "HK_REF_WFM")]],
    ["Waveform", [key("Acquire", "HK_ACQUIRE"), key("Display", "HK_DISPLAY"), key("Clear Display", "HK_CLEAR_DISP"),
                  key("Wave Gen", "HK_WAVEGEN")]],
    ["Tools", [key("Save Recall", "HK_SAVE_RECALL"), key("Print", "HK_PRINT"), key("Utility", "HK_UTILITY"),
               key("Quick Action", "HK_QUICK_ACTION")]],
];
const below = ["Waveform", "Tools"];  // the screen, where there is room

// Lamps in the keys, as the instrument numbers them.
const lamps = {
    HK_CH1MODE: 1, HK_CH2MODE: 3, HK_CH3MODE: 5, HK_CH4MODE: 7, HK_DIGMODE: 8, HK_ANALYZE: 12, HK_MATH: 13,
    HK_SINGLE: 14, HK_RUN_STOP: 16, HK_SEARCH: 17, HK_ZOOM: 18, HK_WAVEGEN: 20, HK_SERIAL_DECODE: 22, HK_REF_WFM: 23,
};
const lampStopped = 15;
const hasFourChannels = 28, hasIntensityKnob = 29;  // behind the lamps: what not every panel has

// --- What is sent: key symbols that stand for commands to the panel

const panelKeySymbols = 0x11000000;
const command = {keyDown: 6, keyUp: 7, keyHeld: 8, keyUpAfterHold: 9, turnKnob: 10, turnWheel: 11, tellLamps: 255};
const clockwise = 1, counterClockwise = 2;

let viewer = null;  // while the instrument is there
const tokens = await readTokens();

async function readTokens() {
    const table = await (await fetch("front_panel_tokens.inc")).text();
    return Object.fromEntries([...table.matchAll(/^TOKEN.*$/gm)].flatMap(([line]) => [...line.matchAll(/\((\w+)\)/g)])
        .map(([, name], number) => [name, number]));
}

function send(name, first = 0, second = 0) {
    viewer?.sendKey(panelKeySymbols | command[name] << 16 | first << 8 | second, null, true);
}

// --- Fingers and buttons

// Who moves farther than this from where a finger or button was put down doesn't mean to press.
const stillWithin = 10;

// From the first contact to the last. `move` gets how far it has gone to the right and up, and had gone before; `up`,
// whether it was a press.
function followPointer(target, {down, move, up}) {
    target.addEventListener("pointerdown", (first) => {
        if (first.button !== 0 || !first.isPrimary) return;
        const gesture = new AbortController(), untilItEnds = {signal: gesture.signal};
        let isStill = true, before = {right: 0, up: 0};
        target.setPointerCapture(first.pointerId);
        target.classList.add("pressed");
        target.addEventListener("pointermove", (event) => {
            const way = {right: event.clientX - first.clientX, up: first.clientY - event.clientY};
            isStill &&= Math.hypot(way.right, way.up) < stillWithin;
            if (isStill) return;
            if (event.pointerType === "touch") {  // up and down it scrolls
                if (Math.abs(way.up) > Math.abs(way.right)) way.right = before.right;
                way.up = 0;
            }
            target.classList.remove("pressed");
            move(way, before);
            before = way;
        }, untilItEnds);
        const end = (event) => {
            gesture.abort();
            target.classList.remove("pressed");
            up(isStill && event.type === "pointerup");
        };
        target.addEventListener("pointerup", end, untilItEnds);
        target.addEventListener("pointercancel", end, untilItEnds);  // the page scrolls
        down();
    });
}

// Held for a second, a key shows its help. Nothing is sent before it is clear what is meant.
function pressesKey(target, token, move = () => {}) {
    let timer = null, isHeld = false;
    const press = () => {
        send("keyDown", tokens[token]);
        send("keyUp", tokens[token]);
    };
    followPointer(target, {
        down() {
            isHeld = false;
            timer = setTimeout(() => {
                isHeld = true;
                send("keyDown", tokens[token]);
                send("keyHeld", tokens[token]);
            }, 1000);
        },
        move(...way) {
            clearTimeout(timer);
            if (!isHeld) move(...way);
        },
        up(isPress) {
            clearTimeout(timer);
            if (isHeld) return send("keyUpAfterHold", tokens[token]);
            if (isPress) press();
        },
    });
    target.addEventListener("click", (event) => {
        if (event.detail === 0) press();  // by the keyboard or a program
    });
    target.addEventListener("contextmenu", (event) => event.preventDefault());
}

// --- Keys and knobs

function each(make) {  // analog channel
    return [1, 2, 3, 4].map((n) => () => {
        const made = make(n)();
        made.classList.add(`of-channel${n}`);
        return made;
    });
}

function element(kind, className, text = "") {
    const made = document.createElement(kind);
    made.className = className;
    made.textContent = text;
    return made;
}

function key(label, token, className = "") {
    return () => {
        const made = element("button", `key ${className}`, label);
        made.dataset.token = token;
        pressesKey(made, token);
        return made;
    };
}

function keys(...all) {
    return () => {
        const made = element("div", "keys");
        made.append(...all.map(([label, token]) => key(label, token)()));
        return made;
    };
}

const pixelsOfStep = 12;   // that a finger or the mouse goes
const pixelsOfWheel = 50;  // a trackpad tells them one by one, a mouse about a hundred at once
const pixelsOfLine = 19;
let scrolledAt = -Infinity;
window.addEventListener("scroll", (event) => { scrolledAt = event.timeStamp; }, {capture: true, passive: true});

// A wheel that scrolls the page goes on doing so when a knob comes under it. With Ctrl it zooms; sideways it goes back.
function isWheelOfBrowser(event) {
    const isScrolling = event.timeStamp - scrolledAt < 300;
    return isScrolling || event.ctrlKey || Math.abs(event.deltaX) > Math.abs(event.deltaY);
}

function knob(label, token, push, className = "") {
    const repeat = (count, ...message) => {
        for (let n = 0; n < Math.abs(count); ++n) send(...message, count > 0 ? clockwise : counterClockwise);
        tellValueSoon();
    };
    const turn = (steps) => repeat(steps, "turnKnob", tokens[token]);
    // What goes up turns it clockwise, but in a list up is up.
    const raise = (steps) => repeat(steps, token === "HKNB_ENTRY" ? "turnWheel" : "turnKnob", tokens[token]);
    const drag = (way, before) => {
        const stepsTo = (distance) => Math.trunc(distance / pixelsOfStep);
        turn(stepsTo(way.right) - stepsTo(before.right));
        raise(stepsTo(way.up) - stepsTo(before.up));
    };

    const arrow = (text, steps) => {
        const made = element("button", "turn", text);
        let timer = null, isRepeating = false;
        followPointer(made, {
            down() {
                isRepeating = false;
                timer = setTimeout(() => {
                    isRepeating = true;
                    turn(steps);  // whoever lets go before the next one has pressed, too
                    timer = setInterval(turn, 80, steps);
                }, 400);
            },
            move(...way) {
                clearInterval(timer);
                if (!isRepeating) drag(...way);
            },
            up(isPress) {
                clearInterval(timer);
                if (isPress && !isRepeating) turn(steps);
            },
        });
        made.tabIndex = -1;  // the knob itself has the arrow keys
        made.ariaHidden = "true";
        made.addEventListener("click", (event) => event.detail === 0 && turn(steps));
        made.addEventListener("contextmenu", (event) => event.preventDefault());
        return made;
    };

    return () => {
        const made = element("div", `knob ${className}`), cap = element("div", "cap");
        Object.assign(cap, {role: "slider", tabIndex: 0, ariaLabel: label, ariaValueNow: "0"});
        Object.assign(cap.dataset, {token: push, turns: token});
        pressesKey(cap, push, drag);
        cap.addEventListener("keydown", (event) => {
            const actions = {
                ArrowUp: () => raise(1), ArrowDown: () => raise(-1), ArrowRight: () => turn(1),
                ArrowLeft: () => turn(-1), Enter: () => cap.click(), " ": () => cap.click(),
            };
            if (!actions[event.key] || hasModifier(event)) return;
            event.preventDefault();
            if (event.key.startsWith("Arrow") || !event.repeat) actions[event.key]();
        });
        let travelled = 0;
        made.addEventListener("wheel", (event) => {
            if (isWheelOfBrowser(event)) return;
            event.preventDefault();
            travelled += event.deltaY * (event.deltaMode === 0 ? 1 : pixelsOfLine);
            if (Math.abs(travelled) < pixelsOfWheel) return;
            raise(travelled < 0 ? 1 : -1);
            travelled = 0;
        }, {passive: false});
        made.append(arrow("‹", -1), cap, arrow("›", 1), element("span", "", label));
        return made;
    };
}

for (const [title, parts] of sections) {
    const section = element("section", title.toLowerCase().replace(" ", "-"));
    section.append(element("h2", "", title), ...parts.map((make) => make()));
    document.getElementById(below.includes(title) ? "below" : "beside").append(section);
}
document.getElementById("panel").addEventListener("pointerenter", () => askForHelp());
for (let n = 1; n <= 6; ++n) {
    const made = key("", `SOFTKEY${n}`, "softkey")();
    made.ariaLabel = `Softkey ${n}`;
    made.style.setProperty("--position", n - 1);
    made.addEventListener("auxclick", (event) => event.button === 2 && send("keyHeld", tokens[`SOFTKEY${n}`]));
    document.getElementById("picture").append(made);
}
// Who works with the mouse types into the screen, not into what they clicked last.
window.addEventListener("mousedown", (event) => {
    if (event.target.closest("dialog")) return;
    document.activeElement.blur();
    event.preventDefault();
}, true);

// --- What the instrument tells of them, in its language and with its present values

const help = {};

async function askForHelp() {
    const answer = await fetch("panel_help").catch(() => null);
    if (!answer?.ok) return;
    const texts = await answer.json();
    for (const [token, number] of Object.entries(tokens)) {
        const [letters, value, name, ...text] = texts[number].split("\n");
        help[token] = {letters, value, name, text: text.join("\n")};
    }
    document.querySelectorAll("[data-token]:not(.softkey)").forEach(explain);
}

function explain(made) {
    const {name, text} = help[made.dataset.token], turned = help[made.dataset.turns];
    const {letters} = turned ?? help[made.dataset.token];
    made.ariaLabel = name;
    made.ariaDescription = text;
    if (turned) made.ariaValueText = turned.value;
    (made.closest(".knob") ?? made).title = name + (letters && ` (${letters})`) + (text && `\n${text}`);
}

let valueTimer = null;
function tellValueSoon() {  // to those who hear it
    if (!document.activeElement.matches(".cap")) return;
    clearTimeout(valueTimer);
    valueTimer = setTimeout(askForHelp, 300);
}

document.getElementById("letters").addEventListener("click", async () => {
    await askForHelp();
    if (!help.HK_HELP) return;
    const list = document.querySelector("dialog"), table = element("dl", "");
    const add = (letters, name) => table.append(element("dt", "", letters), element("dd", "", name));
    for (const made of document.querySelectorAll("[data-token]:not(.softkey)")) {
        const {letters} = help[made.dataset.turns ?? made.dataset.token];
        if (letters && made.offsetParent) add(letters, help[made.dataset.token].name);
    }
    add("F1-F4, F6", "Softkeys");
    add("F9", "The screen alone");
    list.replaceChildren(table);
    list.showModal();
});
document.querySelector("dialog").addEventListener("click", (event) => event.currentTarget.close());

// --- The keyboard

function hasModifier(event) {  // then it is meant for the browser; AltGr only makes other characters
    return (event.ctrlKey || event.altKey || event.metaKey) && !event.getModifierState("AltGraph");
}

// As X11 numbers the keys that have no character. F5 and those behind F6 are the browser's.
const symbols = {
    Backspace: 0xFF08, Enter: 0xFF0D, Escape: 0xFF1B, Home: 0xFF50, ArrowLeft: 0xFF51, ArrowUp: 0xFF52,
    ArrowRight: 0xFF53, ArrowDown: 0xFF54, PageUp: 0xFF55, PageDown: 0xFF56, End: 0xFF57, Insert: 0xFF63,
    F1: 0xFFBE, F2: 0xFFBF, F3: 0xFFC0, F4: 0xFFC1, F6: 0xFFC3, Delete: 0xFFFF,
};
function symbolOf({key}) {
    const character = key.codePointAt(0);
    if (key.length > String.fromCodePoint(character).length) return symbols[key];
    return character < 256 ? character : 0x01000000 | character;
}

window.addEventListener("keydown", (event) => {
    if (event.defaultPrevented || event.isComposing || hasModifier(event)) return;
    if (document.querySelector("dialog").open) return;
    const isAlone = document.body.classList.contains("alone");
    const isForButton = event.target.matches("button") && (event.key === "Enter" || event.key === " ");
    const symbol = symbolOf(event);
    if (event.key === "F9" || (event.key === "Escape" && isAlone)) {
        showAlone();
    } else if (isForButton) {
        if (!event.repeat) return;
    } else if (!symbol) {
        return;
    } else if (!event.repeat || !/^[a-z0-9?]$/i.test(event.key)) {  // a key that is held down is pressed once
        viewer?.sendKey(symbol, null);
    }
    event.preventDefault();
});

// --- The screen

function showAlone() {
    document.body.classList.toggle("alone");
}
document.getElementById("alone").addEventListener("click", showAlone);

// The picture's menu and gestures on it are the browser's; a tap comes as a click.
for (const type of ["contextmenu", "mousedown", "wheel", "touchstart", "touchmove", "touchend", "touchcancel"]) {
    document.getElementById("screen").addEventListener(type, (event) => {
        const isOurs = type === "wheel" ? !isWheelOfBrowser(event) : type === "mousedown" && event.button === 0;
        if (!isOurs) event.stopPropagation();
    }, {capture: true, passive: true});
}

function showLamps(bits) {
    const shines = (lamp) => (bits >>> lamp & 1) === 1;
    for (const [token, lamp] of Object.entries(lamps)) {
        document.querySelector(`[data-token=${token}]`).classList.toggle("lit", shines(lamp));
    }
    document.querySelector("[data-token=HK_RUN_STOP]").classList.toggle("stopped", shines(lampStopped));
    document.body.classList.toggle("two-channels", !shines(hasFourChannels));
    document.body.classList.toggle("no-intensity-knob", !shines(hasIntensityKnob));
}

function connect() {
    const address = new URL("vnc", location.href);
    address.protocol = location.protocol === "https:" ? "wss:" : "ws:";
    const next = new RFB(document.getElementById("screen"), address.href);
    next.scaleViewport = true;
    next.focusOnClick = false;  // this page has the keyboard
    next.addEventListener("connect", () => {
        viewer = next;
        document.body.classList.add("connected");
        send("tellLamps");
        askForHelp();
    });
    next.addEventListener("desktopname", (event) => { document.title = event.detail.name; });
    next.addEventListener("clipboard", (event) => showLamps(parseInt(event.detail.text, 16)));
    next.addEventListener("disconnect", () => {  // the instrument may be starting anew
        viewer = null;
        document.body.classList.remove("connected");
        setTimeout(connect, 1000);
    });
}
connect();
