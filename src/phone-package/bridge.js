// A placeholder. When the phone's shell packs the app, it replaces this file with its own bridge script.
