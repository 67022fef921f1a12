// Keeps all libraries loaded until the program ends. The leak checker runs last, and it cannot name the functions of a
// library that was unloaded.
extern "C" int dlclose(void*) {
    return 0;
}
